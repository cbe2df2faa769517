/*
 * Checks how a timer chooses its next message, when its schedule is open and what a clock reads in
 * a time zone. `pickMessage` moves `last` on in a shared `TimerState`, while the caller adds to
 * `sent`, so the order of calls matters. The schedule cases pass in fixed clock readings and don't
 * depend on the real time.
 */
import { expect, it, test } from 'vitest';
import { type BotTimer, sendaroBot } from '#shared/settings/sendaroBot/index.ts';
import { inScheduleWindow, isExhausted, makeTimerState, pickMessage, zonedClock } from './index.ts';

const timerOf = (fields: Partial<BotTimer>) =>
  sendaroBot({ timers: [{ messages: ['a', 'b', 'c'], ...fields }] })!.timers![0]!;

it('goes round in order, or never says the same twice in a row', () => {
  const state = makeTimerState();
  const inOrder = timerOf({});
  expect(Array.from({ length: 4 }, () => pickMessage(inOrder, state)?.text)).toEqual(['a', 'b', 'c', 'a']);
  const mixed = timerOf({ cycleMode: 'random' });
  // Four picks left `last` at 0, so the first random one can only be 1 or 2.
  let last = state.last;
  for (let round = 0; round < 50; round++) {
    const { index } = pickMessage(mixed, state)!;
    expect(index).not.toBe(last);
    last = index;
  }
  expect(pickMessage(timerOf({ messages: ['one'], cycleMode: 'random' }), state)?.text).toBe('one');
  expect(pickMessage(timerOf({ messages: [] }), state)).toBeNull();
});

it('says each message once a stream, from the top', () => {
  const state = makeTimerState();
  const once = timerOf({ noRepeatPerStream: true });
  // In plain rotation "c" would follow. With `noRepeatPerStream` the lowest unsent index wins, so
  // "a" comes first.
  state.last = 1;
  for (const text of ['a', 'b', 'c']) {
    expect(isExhausted(once, state)).toBe(false);
    const picked = pickMessage(once, state)!;
    expect(picked.text).toBe(text);
    state.sent.add(picked.index);
  }
  expect([isExhausted(once, state), pickMessage(once, state)]).toEqual([true, null]);
});

// Days are compared with the clock's own day: Saturday at 1:00 is closed when only Friday (5) is
// listed. Equal hours mean open all day, and the end hour itself is already outside.
test.each([
  [{ days: [5], startHour: 22, endHour: 2 }, { day: 5, hours: 23, minutes: 59 }, true],
  [{ days: [5], startHour: 22, endHour: 2 }, { day: 6, hours: 1, minutes: 0 }, false],
  [{ days: [], startHour: 22, endHour: 2 }, { day: 6, hours: 1, minutes: 59 }, true],
  [{ days: [], startHour: 8, endHour: 8 }, { day: 0, hours: 3, minutes: 0 }, true],
  [{ days: [], startHour: 8, endHour: 9 }, { day: 0, hours: 9, minutes: 0 }, false],
])('%o at %o: %s', (schedule, clock, open) => {
  expect(inScheduleWindow({ enabled: true, ...schedule }, clock)).toBe(open);
});

test('the clock of a time zone, or this PC’s', () => {
  // 23:30 UTC on a Thursday is 8:30 on Friday in Tokyo, so the day must move along with the hour.
  const at = Date.UTC(2026, 0, 1, 23, 30);
  expect(zonedClock('Asia/Tokyo', at)).toEqual({ day: 5, hours: 8, minutes: 30 });
  const here = new Date(at);
  for (const zone of [undefined, 'Mars/Base']) {
    const local = { day: here.getDay(), hours: here.getHours(), minutes: here.getMinutes() };
    expect(zonedClock(zone, at)).toEqual(local);
  }
});
