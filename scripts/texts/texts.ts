// The app's texts as a translator needs them: each once, in the order of the screens that show it.
import { readPlaces } from './places.ts';
import { readSources, type Use } from './sources.ts';

export interface Text extends Use {
  /** The first file that shows it. */
  file: string;
}

/** Pages first, then what the main process says. */
const byScreen = ([a]: [string, unknown], [b]: [string, unknown]) =>
  Number(a.startsWith('desktop/')) - Number(b.startsWith('desktop/')) || (a < b ? -1 : 1);

export function readTexts() {
  const sources = readSources();
  const texts = new Map<string, Text>();
  /** Counted texts with more than one English wording for one. */
  const doubles = new Set<string>();
  for (const [file, { uses }] of [...sources].sort(byScreen)) {
    for (const use of uses) {
      const known = texts.get(use.key);
      if (!known) texts.set(use.key, { ...use, file });
      else if (known.one !== use.one) doubles.add(use.key);
    }
  }
  return { sources, texts, doubles, placeOf: readPlaces(sources) };
}
export type Texts = ReturnType<typeof readTexts>;
