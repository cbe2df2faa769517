/*
 * Pins the sentences and pill states that feedWords.ts makes from a feed's status. Each case lays
 * a few changed fields over the resting status OFF, and the last-tip cases pass their own clock,
 * so no result hangs on the real time.
 */
import { expect, test } from 'vitest';
import type { TipFeedStatus } from '#shared/contract/tips.ts';
import { feedWords, lastTipWords } from './feedWords.ts';

const OFF: TipFeedStatus = { state: 'off', error: '', answer: '', lastTipAt: 0, lastTip: null, expiresAt: 0 };

test('the last tip is told with its money, whatever currency the service made up', () => {
  // Ten hours past zero leaves room for the oldest case, 125 minutes, to keep a lastTipAt above 0,
  // which would otherwise read as no tip.
  const now = 10 * 3_600_000;
  const words = (minutes: number, lastTip: TipFeedStatus['lastTip']) =>
    lastTipWords({ ...OFF, lastTipAt: now - minutes * 60_000, lastTip }, now);
  // Three letters make a currency, so "usd" gives $5.00, while "points" follows the plain number
  // and an empty one leaves no trailing space. 125 minutes round down to 2 hours.
  expect([
    lastTipWords(OFF),
    words(0, { user: 'Ann', amount: 5, currency: 'usd' }),
    words(1, { user: 'Ann', amount: 500, currency: 'points' }),
    words(59, { user: 'Ann', amount: 5, currency: '' }),
    words(125, null),
  ]).toEqual([
    'No tips yet since the app opened.',
    'Last tip: $5.00 from Ann, just now.',
    'Last tip: 500 points from Ann, a minute ago.',
    'Last tip: 5 from Ann, 59 minutes ago.',
    'Last tip 2 hours ago.',
  ]);
});

test('only a token that was turned down asks for another one', () => {
  const words = (live: Partial<TipFeedStatus>, enabled = true) =>
    feedWords('streamelements', { enabled, tokenConfigured: true, live: { ...OFF, ...live } });
  expect(words({ state: 'bad_token', error: 'not_jwt' })).toMatchObject({
    isAlert: true,
    text: expect.stringContaining('eyJ'),
  });
  expect(words({ state: 'bad_token', error: 'expired' }).text).toMatch(/has expired/);
  expect(words({ state: 'retrying', error: 'lost' })).toMatchObject({ label: 'Reconnecting…' });
  expect(words({ state: 'retrying', error: 'refused', answer: 'err_busy' }).text).toContain('“err_busy”');
  // The feed still says connected here, but being switched off is checked first.
  expect(words({ state: 'connected' }, false)).toMatchObject({ state: 'paused' });
  expect(words({ state: 'connected' }, false).isAlert).toBeUndefined();
});
