/*
 * Checks what lookOf shows on a deck key for a given app state, key settings and press feedback.
 * The small builders make partial states, a table runs single situations through lookOf, and the
 * later tests cover clips during a break, a closed app and the ready-made layouts. The closed-app
 * test walks the whole catalog, so a new key is covered there without being named.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { t } from '../../../../src/i18n/node.ts';
import { LAYOUTS } from '../layouts.ts';
import { byId, type DeckState, KEYS, lookOf, PAGE_KEYS, type ShownSettings } from './index.ts';

const NOW = 1_800_000_000_000;
// Only Date is faked. Standing still at NOW, it makes the elapsed times in the table exact, while
// real timers go on working.
beforeEach(() => vi.useFakeTimers({ now: NOW, toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

/**
 * A null state stays null, which takes lookOf down its closed-app path; any other state counts as
 * an open app unless it says otherwise itself.
 */
const look = (id: string, state: DeckState | null, settings: ShownSettings = {}) =>
  lookOf(id, state && { app: true, ...state }, settings, t);

const live = (stream: DeckState['stream'] = {}): DeckState => ({ stream: { kind: 'onair', ...stream } });
/**
 * What is passed in comes last, so a case can replace the two scenes or the current one.
 */
const obs = (more: DeckState['obs']): DeckState => ({
  obs: { connected: true, scenes: ['A', 'B'], current: 'A', ...more },
});
const kick = (state: 'live' | 'off', on = true): DeckState => ({
  platforms: [{ platform: 'kick', on, state }],
});

// The clock rows trace the rounding: 3,723,000 ms is 1 h, 2 min and 3 s, 59,999 ms is cut to 0:59
// and not rounded up, and a start 5 s in the future shows 0:00 instead of a negative time. Slots
// count from 1, so slot 2 of A and B is B, while slot 3 finds nothing and falls back to a numbered
// name.
test.each<[id: string, state: DeckState, settings: ShownSettings, expected: object]>([
  ['clock', live({ since: NOW - 3_723_000, viewers: 999 }), {}, { value: '1:02:03', label: '999 watching' }],
  ['clock', live({ since: NOW - 59_999, viewers: 1234 }), {}, { value: '0:59', label: '1.2k watching' }],
  ['clock', live({ since: NOW + 5000, viewers: 12_345 }), {}, { value: '0:00', label: '12k watching' }],
  ['clock', live(), {}, { label: 'Live' }],
  ['golive', {}, { confirm: 0.5 }, { label: 'Press again', progress: 0.5, tone: 'warn' }],
  ['golive', {}, {}, { label: 'Go live', tone: 'dim', status: { text: 'Open OBS' } }],
  [
    ...(['golive', { obs: { connected: true }, stream: { hasFailed: true } }, {}] as const),
    { label: 'Go live', tone: 'warn', status: { text: 'Check OBS' } },
  ],
  ['songskip', { music: { playing: false } }, {}, { tone: 'dim', status: { text: 'No song' } }],
  ['songskip', { music: {} }, {}, { label: 'Skip song', icon: 'Music' }],
  ['scene', obs({}), { slot: 2 }, { label: 'B', num: 2 }],
  ['scene', obs({}), { slot: 3 }, { label: 'Scene 3', tone: 'dim', status: { text: 'No scene' } }],
  ['scene', obs({}), { scene: 'Gone' }, { label: 'Gone', tone: 'dim' }],
  ['source', obs({}), {}, { label: 'Webcam', lit: true }],
  ['source', obs({ visible: {} }), {}, { label: 'Webcam', tone: 'dim', status: { text: 'Not in scene' } }],
  ['mic', obs({ inputs: { Cam: { name: 'Cam', muted: true } } }), { mic: 'Cam' }, { icon: 'MicOff' }],
  ['platform', kick('live'), { platform: 'kick', confirm: 0.5 }, { status: { text: 'to stop Kick' } }],
  ['platform', kick('off', false), { platform: 'kick' }, { brandOff: true, status: { text: 'Off' } }],
  // A key whose action was deleted must not run another one.
  ['action', { actions: [{ id: 'a', name: 'A' }] }, { action: 'gone' }, { status: { text: 'Empty' } }],
  ['golive', live(), { confirm: 0.5, flash: { ok: false } }, { label: "Didn't work", tone: 'danger' }],
  ['mic', obs({}), { flash: { ok: true } }, { label: 'Done', tone: 'on' }],
  ['marker', live(), {}, { tone: 'dim', status: { text: 'Add Twitch' } }],
  // YouTube alone has the stream.
  [
    'clip',
    { ...live(), twitch: { connected: true, live: false } },
    {},
    { status: { text: 'Twitch offline' } },
  ],
  ['tomorrow', {}, {}, { label: 'Update app', icon: 'TriangleAlert' }],
])('%s with %o and %o', (id, state, settings, expected) => {
  // Only the listed fields are compared; a look may carry more without failing, so a row proves
  // nothing about fields it leaves out.
  expect(look(id, state, settings)).toMatchObject(expected);
});

test('a break can be clipped: the moment before it may be the best one', () => {
  const twitch = { connected: true, live: true };
  for (const kind of ['onair', 'paused', 'brb'] as const) {
    expect(look('clip', { ...live({ kind }), twitch }).status).toBeUndefined();
  }
  // Without a stream in the state the key waits, even though Twitch reports live.
  expect(look('clip', { twitch }).status).toMatchObject({ text: 'When live' });
});

test('a closed app claims nothing, and keeps the names that it knew', () => {
  expect(look('golive', null)).toMatchObject({ label: 'Open Sendaro', tone: 'accent' });
  // Null means nothing is known yet, which leaves page keys idle; a state with app set to false
  // would dim them.
  expect(look('more', null).tone).toBe('idle');
  const last = { ...live(), ...obs({ mic: { name: 'm', muted: false } }) };
  for (const { id } of KEYS) {
    // The pending confirm is passed on purpose: a closed app has to drop it, or progress would
    // still be drawn.
    const closed = lookOf(id, { app: false, last }, { slot: 2, confirm: 1 }, t);
    expect([closed.status, closed.lit, closed.progress]).toEqual([undefined, undefined, undefined]);
    // Whatever is missing, a key has something to show.
    expect(look(id, {}).label).not.toBe('');
  }
  // The name comes from the remembered scenes, where slot 2 is B.
  expect(lookOf('scene', { app: false, last }, { slot: 2 }, t)).toMatchObject({ label: 'B', tone: 'dim' });
});

test('every ready-made page is full of keys that there are', () => {
  for (const { cols, rows, pages } of Object.values(LAYOUTS)) {
    for (const page of pages) {
      expect(page).toHaveLength(cols * rows);
      // Filtering down to the unknown cells makes a failure print the offending ones. Page keys
      // such as "more" aren't in byId, so they are looked up separately.
      expect(page.filter(cell => !byId.has(cell!.key) && !(cell!.key in PAGE_KEYS))).toEqual([]);
    }
  }
});
