import { asText } from './asText.ts';

const LEVELS = ['log', 'info', 'warn', 'error', 'debug'] as const;

/** Everything that the main process prints also goes to `line`. Answers what puts the console back. */
export function mirrorConsole(line: (level: string, message: string) => void) {
  const originals = LEVELS.map(level => [level, console[level]] as const);
  for (const [level, print] of originals) {
    console[level] = (...args: unknown[]) => {
      // A closed terminal makes printing fail.
      try {
        print.apply(console, args);
      } catch {}
      try {
        line(level, args.map(asText).join(' '));
      } catch {}
    };
  }
  return () => {
    for (const [level, print] of originals) console[level] = print;
  };
}
