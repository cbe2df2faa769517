/*
 * Grows a config file to CONFIG_BYTES, then times saves of one small setting, the building of the
 * settings JSON, the pauses while the file is written, and one load. Saving and building block the
 * thread and are timed directly; the write happens later, so it is seen only through how late the
 * event loop comes round.
 */
import { mkdirSync, statSync } from 'node:fs';
import { newUserData, storeIn } from '../test/store.ts';
import type { Measure } from './run.ts';

const CONFIG_BYTES = 2_000_000;
const SAVES = 25;
const GOAL_MS = 5;

const action = (number: number) => ({
  id: `action-${number}`,
  name: `Thank a viewer, number ${number}`,
  enabled: true,
  triggers: [
    { id: `t-${number}`, type: 'chat_contains', params: { contains: 'hello', platform: 'any' }, user: '' },
  ],
  events: [
    { id: `c-${number}`, type: 'chat', text: 'Hello {user}, how are you today?' },
    { id: `h-${number}`, type: 'http', method: 'POST', url: 'https://example.test/hook', headers: '{}' },
  ],
});

/** The longest time for which nothing else got its turn. */
async function longestBlock(ms: number): Promise<number> {
  let longest = 0;
  let last = performance.now();
  // The time of the last turn decides, so a block that runs past the end is still measured before
  // the loop stops.
  for (const end = last + ms; last < end; ) {
    await new Promise(setImmediate);
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

/**
 * For synchronous steps: a returned promise is not waited for.
 */
function time(step: () => unknown): number {
  const from = performance.now();
  step();
  return performance.now() - from;
}

/**
 * Sorts the given array in place, and row relies on that: after this call the last element is the
 * worst time. Of 25 saves, index 12 is the median.
 */
const median = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
const row = (what: string, times: number[], goal?: number): Measure => {
  const typical = median(times);
  const result = `${typical.toFixed(1)} ms, worst ${times.at(-1)!.toFixed(1)}`;
  return goal ? { what, result, goal: `${goal} ms`, ok: typical <= goal } : { what, result };
};

/** How long the app stands still when one setting of a very large config is saved. */
export async function run(): Promise<Measure[]> {
  console.log = console.warn = () => {};
  const { userData, remove } = newUserData();
  mkdirSync(userData);
  const store = storeIn(userData);
  store.init();
  const items: ReturnType<typeof action>[] = [];
  const path = store.filePath()!;
  do {
    for (let more = 0; more < 200; more++) items.push(action(items.length));
    store.updateSettings({ actions: { items } });
    // Writes now, so that the size read below is that of the config with the new actions.
    store.flushNow();
  } while (statSync(path).size < CONFIG_BYTES);

  const saving: number[] = [];
  const writing: number[] = [];
  const showing: number[] = [];
  for (let save = 0; save < SAVES; save++) {
    // A new value each time, 20 to 44, so that no save repeats the one before.
    saving.push(time(() => store.updateSettings({ maxChars: 20 + save })));
    showing.push(time(() => Buffer.concat(store.settingsJson())));
    // The write starts after 200 ms and goes on beside the loop.
    writing.push(await longestBlock(260));
  }
  const loading = [time(() => store.init())];
  store.close();
  remove();
  return [
    row('save one setting of a 2 MB config', saving, GOAL_MS),
    row('longest pause while it is written', writing, GOAL_MS),
    row('make the frame that pages get', showing, GOAL_MS),
    row('load it at start', loading),
  ];
}
