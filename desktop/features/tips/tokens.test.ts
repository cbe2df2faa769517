/*
 * Takes one token through its life on a fake clock: good for over a week, then running out,
 * refused and replaced. A status that the test changes plays the socket, and a map by dedupKey
 * plays the list of notices, so each step checks notices and troubles together.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { TipFeedStatus } from '#shared/contract/tips.ts';
import { t } from '../../../src/i18n/node.ts';
import type { Tell } from '../../hub/index.ts';
import { createTokenWatch } from './tokens.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
afterEach(() => vi.useRealTimers());

test('a token that runs out is told of a week before, and when it is refused', () => {
  vi.useFakeTimers();
  const off: TipFeedStatus = {
    state: 'off',
    error: '',
    answer: '',
    lastTipAt: 0,
    lastTip: null,
    expiresAt: 0,
  };
  // Half an hour more than the week of warning: the first look finds nothing, and an hour later 6
  // days and 23.5 hours are left.
  let status: TipFeedStatus = { ...off, state: 'connected', expiresAt: Date.now() + 7 * DAY + HOUR / 2 };
  const bell = new Map<string, string>();
  const tell = ((what: string, about: { dedupKey: string; title: string } & string) => {
    if (what === 'notice') bell.set(about.dedupKey, about.title);
    else bell.delete(about);
  }) as Tell;
  const watch = createTokenWatch({
    statusOf: service => (service === 'streamelements' ? status : off),
    // Plays a service that turns the old token down as soon as it is dialled anew.
    renew() {
      status = { ...status, state: 'bad_token', error: 'expired' };
    },
    tell,
    t,
  });
  watch.start();
  watch.look('streamelements');
  expect([bell.size, watch.troubles()]).toEqual([0, []]);
  vi.advanceTimersByTime(HOUR);
  expect([...bell.values()]).toEqual(['Your StreamElements token is about to run out']);
  expect(watch.troubles()).toMatchObject([{ isOver: false }]);

  // The token ended half an hour before this last hourly look. That one look calls renew, finds
  // the refusal and puts its notice in place of the earlier one.
  vi.advanceTimersByTime(7 * DAY);
  expect([...bell.values()]).toEqual(["Tips from StreamElements don't come in"]);
  expect(watch.troubles()).toMatchObject([{ isOver: true }]);
  // An expiresAt of 0 means that no end is known, so nothing is left to tell.
  status = { ...off, state: 'connected' };
  watch.look('streamelements');
  expect([bell.size, watch.troubles()]).toEqual([0, []]);
  watch.stop();
});
