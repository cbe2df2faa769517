/*
 * Runs the gifter history against a small table of all-time totals and the hub's real count of
 * this stream's gifts. Gifts and chat lines are both normalized first, so the test also shows that
 * a viewer is recognized by id in either, whatever the nickname.
 */
import { expect, it } from 'vitest';
import { event, line } from '../../../test/hub.ts';
import { createAudience } from '../../hub/audience/index.ts';
import { normalize } from '../../platforms/index.ts';
import { createGifterHistory } from './gifterHistory.ts';

/** Each by an id. "Whale" is what two of them are called. */
const CALLED = { old: 'Whale', new: 'New', broken: 'Broken', guest: 'Guest', bob: 'Bob', thief: 'Whale' };
type Id = keyof typeof CALLED;

it('asks the viewer’s whole history before this stream’s gifts, and no namesake’s', () => {
  const known = new Map([
    ['old', { coinsTotal: 500, coinsByChannel: { me: 20 } }],
    ['new', { coinsTotal: 10 }],
  ]);
  const audience = createAudience({
    broadcast() {},
    likesTtlMs: 60_000,
    isOnAir: () => true,
    isCounted: () => true,
  });
  const { isTopTiktokGifter, hasHistoricalTiktokGiftTotal, log } = createGifterHistory({
    viewers: {
      // Capitalized on purpose: the totals by channel are kept under "me".
      getDefaultChannel: () => 'Me',
      getUser(_, id) {
        if (id === 'broken') throw new Error('no file');
        return known.get(id) ?? null;
      },
    },
    supporters: audience.supporters,
    verbose: false,
  });
  const gift = (userId: Id, coins: number, user: string = CALLED[userId]) =>
    audience.count(normalize(event('gift', { platform: 'tiktok', userId, user, coins })));
  const wrote = (platformUserId: Id, user: string = CALLED[platformUserId]) =>
    normalize(line({ platform: 'tiktok', platformUserId, user }));
  // "old" gives nothing today, so its pass can come from the history alone.
  for (const id of ['new', 'broken', 'guest'] as const) gift(id, 300);
  // "guest" gave 300, which covers 100 but not 301. "thief" shares the nickname of "old" and still
  // fails: a minimum of 0 is raised to 1.
  const asked: [Id, number, boolean][] = [
    ['old', 100, true],
    ['new', 100, true],
    ['broken', 100, true],
    ['guest', 100, true],
    ['guest', 301, false],
    ['thief', 0, false],
  ];
  for (const [id, coins, answer] of asked)
    expect(hasHistoricalTiktokGiftTotal(wrote(id), coins), id).toBe(answer);
  // One entry for each question above, in the same order.
  expect(log().map(({ decision }) => decision)).toEqual([
    'PASS',
    'FAIL_BELOW_MIN_PASS_SESSION_FALLBACK',
    'ERROR_PASS_SESSION_FALLBACK',
    'PASS_SESSION_FALLBACK',
    'NOT_FOUND',
    'NOT_FOUND',
  ]);
  gift('bob', 200);
  gift('bob', 101, 'Bobby');
  const isTop = (...about: Parameters<typeof wrote>) => isTopTiktokGifter(wrote(...about), 1);
  // Bob's gifts add up to 200 + 101 = 301 under two nicknames, just above the guest's 300.
  expect([isTop('bob', 'Robert'), isTop('guest'), isTop('guest', 'Bobby')]).toEqual([true, false, false]);
  expect(audience.supporters.topTiktokGifters(1)).toMatchObject([{ user: 'Bobby', value: 301 }]);
  audience.stop();
});
