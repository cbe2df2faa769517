/*
 * Runs the stream timers against a fake clock, a store in memory and a log of what they save,
 * broadcast and emit. `setUp` creates one timer and empties the log, so a test sees only what its
 * own steps caused. Reading the log empties it again. Handing one run's settings to the next
 * `setUp` plays a restart of the app.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TimerPatch } from '#shared/contract/timers.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event } from '../../../../test/hub.ts';
import { createStreamTimers } from './index.ts';

// Vitest's fake timers replace `Date` as well, so `wait` moves the clock and the pending intervals
// together.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const wait = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);

/**
 * Shared by all tests here: whoever sets it must set it back, or later tests run asleep.
 */
let isAsleep = false;

/** One timer, and what it says and saves. */
function setUp(fields: TimerPatch = {}, settings = structuredClone(DEFAULTS.settings)) {
  const told: string[] = [];
  const timers = createStreamTimers({
    store: {
      settings,
      persist: () => void told.push('saved'),
      persistSoon: () => void told.push('saved soon'),
    },
    broadcast: (type, frame) => void told.push(`${type} ${'timer' in frame ? frame.timer.state : ''}`),
    emit: ({ type, timerName }) => void told.push(`${type} ${timerName}`),
    wake: { isAsleep: () => isAsleep },
  });
  timers.start();
  const atStart = told.splice(0);
  const { id } = timers.create(fields)!;
  told.length = 0;
  const now = () => {
    // Index 0 is the oldest timer. After a restart that is the saved one, not the one `setUp` has
    // just added.
    const { state, remainingMs } = timers.list()[0]!;
    return `${state} ${remainingMs / 1000}`;
  };
  return {
    ...timers,
    id,
    settings,
    atStart,
    now,
    told: () => told.splice(0),
    /** Its state and time left after this. */
    press(action: string, seconds?: number) {
      timers.control(id, action, seconds);
      return now();
    },
  };
}

test('the controls do what they say in every state', () => {
  const { press, now, told, control, id, stop } = setUp();
  expect(now()).toBe('idle 300');
  expect(press('start')).toBe('running 300');
  wait(10);
  // The action is written with a capital on purpose: case doesn't matter.
  expect(press('Pause')).toBe('paused 290');
  wait(10);
  expect(press('start')).toBe('running 290');
  told();
  // Resuming a timer that isn't paused changes nothing, so nothing is saved or told.
  expect([press('resume'), told()]).toEqual(['running 290', []]);
  expect(press('set', 1)).toBe('running 1');
  told();
  wait(1);
  // The order counts: the finished state is saved and broadcast before the event goes out.
  expect([now(), told()]).toEqual(['finished 0', ['saved', 'timerUpdate finished', 'timer_finished Timer']]);
  expect(press('add', -5)).toBe('finished 0');
  expect(press('add', 60)).toBe('running 60');
  // The time left stops at 0, but the timer stays "running" until its next look at the clock,
  // which the half second below allows for.
  expect(press('add', -99)).toBe('running 0');
  wait(0.5);
  expect(press('set', 90)).toBe('idle 90');
  expect(press('toggle')).toBe('running 90');
  expect(press('reset')).toBe('idle 300');
  expect(control(id, 'explode')).toEqual({ ok: false, error: 'unknown timer action "explode"' });
  stop();
});

test('support adds time to a running timer, never past its cap, and never takes any away', () => {
  const rules = { enabled: true, per100Bits: 100, perTip: 100 };
  const { press, processEvent, now, settings, stop } = setUp({
    durationSec: 7200,
    maxSec: 3600,
    addTime: rules,
  });
  const gains = (type: string, fields = {}) => {
    // Starts each measurement at 1000, well below the cap of 3600, so that the cap can't hide part
    // of a gain.
    press('set', 1000);
    processEvent(event(type, fields));
    return Number(now().split(' ')[1]) - 1000;
  };
  processEvent(event('sub'));
  expect(press('start')).toBe('running 7200');
  processEvent(event('sub'));
  expect(now()).toBe('running 7200');
  expect(press('set', 3590)).toBe('running 3590');
  processEvent(event('sub'));
  expect(now()).toBe('running 3600');

  // Five gifts at 60 seconds each. The single sub marked as a gift, next, adds nothing.
  expect(gains('gift', { giftCount: 5 })).toBe(300);
  expect(gains('sub', { isGift: true })).toBe(0);
  // In floating point 0.29 * 100 falls just short of 29, as 0.57 * 100 does of 57. Cutting off the
  // fraction too early would lose a second here.
  expect(gains('cheer', { value: '29' })).toBe(29);
  const tip = (value: string) => gains('kofi_tip', { platform: 'kofi', value });
  // At 100 seconds per dollar, the yen tip counts as 3.35 dollars. A currency without a known rate
  // adds nothing.
  expect([tip('0.57 USD'), tip('500.00 JPY'), tip('5.00 XYZ')]).toEqual([57, 335, 0]);
  expect(gains('superchat', { platform: 'youtube', amountMicros: 2e6, currency: 'eur' })).toBe(216);
  expect(gains('gift', { platform: 'tiktok', coins: 50 })).toBe(15);
  // The timers read the same settings object, so the switch works without a restart.
  settings.timers.enabled = false;
  expect(gains('sub')).toBe(0);
  stop();
});

test('a timer outlives the app: its end stays, and one that ran out meanwhile says nothing', () => {
  const first = setUp({ name: 'Break', addTime: { enabled: true } });
  first.press('start');
  first.told();
  wait(0.1);
  for (let sub = 0; sub < 50; sub++) first.processEvent(event('sub'));
  // Compared as sets, because how many frames 50 quick subs make doesn't matter, only that nothing
  // else is told.
  expect(new Set(first.told())).toEqual(new Set(['saved soon', 'timerUpdate running']));
  first.stop();
  wait(60);
  // The copy keeps `first.settings` as it was at the stop; it serves as the old backup further
  // down.
  const second = setUp({}, structuredClone(first.settings));
  // 300 seconds plus 50 subs at 60 each, less the 0.1 before the stop and the 60 while the app was
  // closed.
  expect(second.now()).toBe(`running ${300 + 50 * 60 - 60.1}`);
  second.stop();
  wait(4000);
  const third = setUp({}, second.settings);
  wait(1);
  expect([third.now(), third.atStart, third.told()]).toEqual(['finished 0', [], []]);
  // An old backup is restored, made while the timer ran.
  third.settings.timers = structuredClone(first.settings.timers);
  wait(0.5);
  // The restored timer ended long ago. Pages learn its state, but no `timer_finished` goes out, so
  // nothing reacts to an old end.
  expect([third.now(), third.told()]).toEqual(['finished 0', ['saved', 'timerUpdate finished']]);
  third.stop();
});

test('a clock that is set takes no time off a timer, and sleep does', () => {
  const { press, now, processEvent, told, stop } = setUp({ durationSec: 7200, addTime: { enabled: true } });
  press('start');
  const set = (hours: number) => vi.setSystemTime(Date.now() + hours * 3_600_000);
  told();
  set(5);
  wait(0.5);
  // The clock jumped five hours, yet only the half second counts. The end has moved along with the
  // clock, which is why it is saved and sent again.
  expect([now(), told()]).toEqual(['running 7199.5', ['saved', 'timerUpdate running']]);
  set(-9);
  // The event comes before any tick has seen the new clock, so the jump must be made good before
  // the minute is added.
  processEvent(event('sub'));
  expect(now()).toBe('running 7259.5');
  isAsleep = true;
  set(1);
  wait(0.5);
  isAsleep = false;
  // Asleep, the hour does count: 7259.5 - 3600 - 0.5.
  expect(now()).toBe('running 3659');
  stop();
});

test('a page changes only what it sends, and the 21st timer is refused', () => {
  const { id, update, create, remove, list, press, now, stop } = setUp({ addTime: { sub: 5 } });
  // The `state` is ignored, since a patch can't start a timer, and the raid's 9.5 is cut to 9.
  update(id, { durationSec: 60, addTime: { raid: 9.5 }, state: 'running' });
  expect(now()).toBe('idle 60');
  expect(list()[0]!.addTime).toEqual({
    enabled: false,
    sub: 5,
    giftSub: 60,
    per100Bits: 30,
    perTip: 30,
    per100Coins: 30,
    follow: 0,
    raid: 9,
  });
  press('start');
  update(id, { durationSec: 0, name: '' });
  expect([now(), list()[0]!.name, list()[0]!.durationSec]).toEqual(['running 60', 'Timer', 60]);
  for (let more = 0; more < 19; more++) create({});
  // Evaluated from left to right: the list is full at 20 when `create` is refused, and only then
  // is the first timer removed.
  expect([create({}), remove(id), remove(id), update(id, {})]).toEqual([null, true, false, null]);
  stop();
});
