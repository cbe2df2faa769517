import { expect, it } from 'vitest';
import { event } from '../../../test/hub.ts';
import { createAudience } from '../../hub/audience/index.ts';
import { createGifterHistory } from './gifterHistory.ts';

it('asks the viewer’s whole history before this stream’s gifts', () => {
  const known = new Map([
    ['Old', { coinsTotal: 500, coinsByChannel: { me: 20 } }],
    ['New', { coinsTotal: 10 }],
  ]);
  const audience = createAudience({ broadcast() {}, likesTtlMs: 60_000, isOnAir: () => true });
  const { isTopTiktokGifter, hasHistoricalTiktokGiftTotal, log } = createGifterHistory({
    viewers: {
      getDefaultChannel: () => 'Me',
      getUser(_, viewer) {
        if (viewer === 'Broken') throw new Error('no file');
        return known.get(viewer) ?? null;
      },
    },
    supporters: audience.supporters,
    verbose: false,
  });
  const gift = (user: string, coins: number) =>
    audience.count(event('gift', { platform: 'tiktok', user, coins }));
  for (const user of ['New', 'Broken', 'Guest']) gift(user, 300);
  const asked: [string, number, boolean][] = [
    ['Old', 100, true],
    ['New', 100, true],
    ['Broken', 100, true],
    [' guest ', 100, true],
    ['Guest', 301, false],
    ['Nobody', 0, false],
    ['', 1, false],
  ];
  for (const [user, coins, answer] of asked)
    expect(hasHistoricalTiktokGiftTotal(user, coins), user).toBe(answer);
  expect(log().map(({ decision }) => decision)).toEqual([
    'PASS',
    'FAIL_BELOW_MIN_PASS_SESSION_FALLBACK',
    'ERROR_PASS_SESSION_FALLBACK',
    'PASS_SESSION_FALLBACK',
    'NOT_FOUND',
    'NOT_FOUND',
  ]);
  gift('Bob', 301);
  expect([isTopTiktokGifter('  BOB ', 1), isTopTiktokGifter('guest', 1)]).toEqual([true, false]);
  audience.stop();
});
