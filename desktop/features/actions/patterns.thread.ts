import vm from 'node:vm';

const LIMIT_MS = 50;
const REMEMBERED = 500;

const context = vm.createContext(Object.create(null), { codeGeneration: { strings: false, wasm: false } });
const run = new vm.Script('for (; at < patterns.length; at++) if (patterns[at]?.test(text)) hits.push(at)');
const compiled = new Map<string, RegExp | null>();

function compile(source: string) {
  const known = compiled.get(source);
  if (known !== undefined) return known;
  if (compiled.size >= REMEMBERED) compiled.clear();
  let pattern: RegExp | null = null;
  try {
    pattern = new RegExp(source, 'i');
  } catch {
    // Matches nothing.
  }
  compiled.set(source, pattern);
  return pattern;
}

/** One that hangs is for the main thread to end, which then asks the careful way. */
export function findMatches(sources: readonly string[], text: string) {
  const start = performance.now();
  const hits = sources.filter(source => compile(source)?.test(text));
  return performance.now() - start < LIMIT_MS ? { hits, slow: [] } : findCarefully(sources, text);
}

function workedMs() {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}

/**
 * Gives up a pattern that takes too long. What counts is the time for which the thread has really worked: on a busy PC
 * even an innocent pattern is late.
 */
export function findCarefully(sources: readonly string[], text: string) {
  Object.assign(context, { patterns: sources.map(compile), text, hits: [], at: 0 });
  const slow: string[] = [];
  let spent = 0;
  while (context.at < sources.length) {
    const from = context.at;
    const before = workedMs();
    try {
      run.runInContext(context, { timeout: LIMIT_MS });
    } catch {
      spent = (context.at === from ? spent : 0) + workedMs() - before;
      if (context.at > from || spent < LIMIT_MS * 0.8) continue;
      spent = 0;
      slow.push(sources[context.at]!);
      context.patterns[context.at] = null;
      // The next texts are waiting already.
      compiled.set(sources[context.at]!, null);
    }
  }
  return { hits: (context.hits as number[]).map(at => sources[at]!), slow };
}
