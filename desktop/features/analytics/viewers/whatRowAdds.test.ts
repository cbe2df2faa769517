/*
 * Sends a mix of messages through normalize and rowOf into one set of counts, and compares all its
 * fields at the end, so that a number added in the wrong place shows too.
 */
import { expect, it } from 'vitest';
import { event, line } from '../../../../test/hub.ts';
import { normalize } from '../../../platforms/index.ts';
import { rowOf } from './row.ts';
import { countRow, noCounts } from './whatRowAdds.ts';

it('counts once what a viewer did, and no news of the platform', () => {
  const counts = noCounts();
  const given = { user: 'Cleo', value: 'T1', isGift: true };
  const messages = [
    ...[event('stream_online'), event('ad_break', { value: 90 }), event('stream_offline'), line()],
    ...[event('gift', { user: 'Bob', value: '2x' }), event('sub', given), event('sub', given)],
    ...[event('sub', { user: 'Ann', value: '14 mo' }), event('raid', { value: 45 }), event('follow')],
    event('like', { platform: 'tiktok', value: 15 }),
    event('member', { platform: 'youtube' }),
    event('member_milestone', { platform: 'youtube' }),
  ];
  for (const message of messages) countRow(counts, rowOf(normalize(message), 1, ''));
  // Seven events: Bob's gift, Ann's sub, raid, follow, like, member and milestone. The profit is 2
  // × 2.50 for Bob's gift and 2.50 for Ann; YouTube has no rate and adds 0.
  expect(counts).toEqual({
    ...noCounts(),
    events: 7,
    chats: 1,
    textChars: 5,
    follows: 1,
    members: 1,
    likes: 1,
    likesTotal: 15,
    giftSubs: 1,
    giftSubsTotal: 2,
    subs: 1,
    subMonthsTotal: 14,
    raids: 1,
    raidViewersTotal: 45,
    profit: 7.5,
  });
});
