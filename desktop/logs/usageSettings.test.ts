/*
 * Feeds before-and-after settings to the reporter and compares the sentences it sends. `flatten`
 * turns plain objects into the maps that `saved` takes, and `send` gathers "label: detail" texts
 * in `told`, one array that is emptied before each test. Time is faked because both the quiet wait
 * and the limit per minute read the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { flatten } from '#shared/flatten.ts';
import { createSettingsReporter, PER_MIN } from './usageSettings.ts';

const told: string[] = [];
const reporter = () =>
  createSettingsReporter({ send: event => told.push(`${event.label}: ${event.detail}`) });

beforeEach(() => {
  // This moment begins a minute (1,800,000,000,000 / 60,000 = 30,000,000), so what a test tells at
  // once counts within a single minute.
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  told.length = 0;
});
afterEach(() => vi.useRealTimers());

test('a slider is one step from its start to its end, and a switch that is back where it was is none', () => {
  const { saved } = reporter();
  const at = (volume: number, on: boolean) => flatten({ tts: { volume, enabled: on } });
  saved(at(50, false), at(51, true));
  vi.advanceTimersByTime(3000);
  // Saving again restarts the four-second wait for both paths but keeps their first `from`: the
  // volume ends as 50 → 60, the switch as false → false, which is dropped.
  saved(at(51, true), at(60, false));
  vi.advanceTimersByTime(3999);
  expect(told).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(told).toEqual(['TTS › Volume: 50 → 60']);
});

test.each([
  ['a choice', { theme: 'dark' }, { theme: 'light' }, ['Theme: dark → light']],
  [
    'typed words',
    { bot: { welcomeMessage: 'hi' } },
    { bot: { welcomeMessage: 'hello' } },
    ['Bot › Welcome message: changed'],
  ],
  ["a computer's name", { obs: { host: 'annas-pc' } }, { obs: { host: 'game-pc' } }, ['OBS › Host: changed']],
  ['an id', { obs: { sceneId: 'main' } }, { obs: { sceneId: 'other' } }, ['OBS › Scene ID: changed']],
  ['a list', { rows: [1, 2] }, { rows: [1, 2, 3, 4, 5] }, ['Rows: added 3 (now 5)']],
  ['a new list', {}, { rows: ['my secret'] }, ['Rows: 1 item']],
  ['a cleared text', { theme: 'dark' }, { theme: '' }, ['Theme: cleared']],
  ['a number that was a text', { size: 'big' }, { size: 4 }, ['Size: 4']],
  ['secrets', { streamKey: 'a', auth: { x1: 1 } }, { streamKey: 'b', auth: { x1: 2 } }, []],
  ['what moves by itself', { lastSeen: 1, updatedAt: 1, x: 1 }, { lastSeen: 2, updatedAt: 2, x: 2 }, []],
  ['names of viewers', { tts: { userVoices: {} } }, { tts: { userVoices: { some_viewer: 'robot' } } }, []],
  ['a time', { since: 1_700_000_000_000 }, { since: 1_800_000_000_000 }, []],
  ['a switch that went away', { on: true }, {}, []],
])('%s', (_, before, after, expected) => {
  const { saved, flush } = reporter();
  saved(flatten(before), flatten(after));
  flush();
  expect(told).toEqual(expected);
});

test('a whole page of changes is cut short, and the rest counted in the next minute', () => {
  const { saved, flush } = reporter();
  const many = (n: number) =>
    flatten(Object.fromEntries(Array.from({ length: n }, (_, i) => [`option${i}`, true])));
  // 45 new switches meet a limit of 40: 40 are told and 5 only counted.
  saved(many(0), many(PER_MIN + 5));
  flush();
  expect(told).toHaveLength(PER_MIN);
  vi.advanceTimersByTime(60_000);
  // The count of 5 has no timer of its own. It goes out just before the next change that is told
  // in a later minute.
  saved(flatten({}), flatten({ mode: 'auto' }));
  flush();
  expect(told.slice(PER_MIN)).toEqual(['More settings changed: 5 more', 'Mode: auto']);
});
