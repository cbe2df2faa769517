import { Worker } from 'node:worker_threads';
import { cut } from '#shared/settings/rules.ts';
import { createSparingWarn } from '../../lib/sparingWarn.ts';

const TEXT_MAX = 500;
const WAITING_MAX = 1000;

/**
 * Runs in a thread of its own, so that a pattern that never ends holds up nobody. What counts is the time for which the
 * thread has really worked: on a busy PC even an innocent pattern is late.
 */
const THREAD = `
const { parentPort } = require('node:worker_threads');
const vm = require('node:vm');

const LIMIT_MS = 50;
const REMEMBERED = 500;
const context = vm.createContext(Object.create(null), { codeGeneration: { strings: false, wasm: false } });
const run = new vm.Script('for (; at < patterns.length; at++) if (patterns[at]?.test(text)) hits.push(at)');
const compiled = new Map();

function compile(source) {
  if (compiled.has(source)) return compiled.get(source);
  if (compiled.size >= REMEMBERED) compiled.clear();
  let pattern = null;
  try {
    pattern = new RegExp(source, 'i');
  } catch {}
  compiled.set(source, pattern);
  return pattern;
}
const workedMs = () => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};

parentPort.on('message', ({ id, sources, text }) => {
  Object.assign(context, { patterns: sources.map(compile), text, hits: [], at: 0 });
  const slow = [];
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
      slow.push(sources[context.at]);
      compiled.set(sources[context.at], null);
      context.patterns[context.at] = null;
    }
  }
  parentPort.postMessage({ id, hits: context.hits.map(at => sources[at]), slow });
});
`;

interface Answer {
  id: number;
  hits: string[];
  slow: string[];
}

/** Tells which patterns a text matches, by the streamer's own regular expressions. Invalid ones match nothing. */
export function createPatterns() {
  const waiting = new Map<number, (hits: ReadonlySet<string>) => void>();
  const warn = createSparingWarn();
  let thread: Worker | null = null;
  let lastId = 0;

  function answer({ id, hits, slow }: Answer) {
    for (const source of slow) {
      console.warn(`[actions] regex /${cut(source, 80)}/ took over 50ms and is disabled until restart`);
    }
    waiting.get(id)?.(new Set(hits));
    waiting.delete(id);
  }
  function forget() {
    thread = null;
    for (const answer of waiting.values()) answer(new Set());
    waiting.clear();
  }
  function start() {
    const started = new Worker(THREAD, { eval: true });
    started.unref();
    started.on('message', answer);
    started.on('error', error => console.warn('[actions] patterns failed:', error.message));
    started.on('exit', forget);
    return started;
  }

  return {
    async matching(sources: readonly string[], text: string): Promise<ReadonlySet<string>> {
      if (sources.length === 0) return new Set();
      if (waiting.size >= WAITING_MAX) {
        warn('[actions] a text was compared with no pattern: they are too slow for this chat');
        return new Set();
      }
      thread ??= start();
      const id = ++lastId;
      thread.postMessage({ id, sources, text: cut(text, TEXT_MAX) });
      return new Promise(resolve => waiting.set(id, resolve));
    },
    stop: () => thread?.terminate(),
  };
}
export type Patterns = ReturnType<typeof createPatterns>;
