/*
 * Checks the helpers behind a chat row: the sentence for an event, the merging of badges, the
 * choice of a tint and the limit on the outline. Events go through the desktop's normalize first,
 * so the sentences are checked together with the shape it gives them.
 */
import { expect, test } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { normalize } from '../../../../desktop/platforms/normalize.ts';
import { badgesOf } from './badges.ts';
import { badgeTint } from './badgeTint.ts';
import { textShadow } from './look.ts';
import { eventPhrase } from './phrases.ts';

test.each([
  [{ type: 'gift', quantity: 10, value: '10x' }, 'gifted 10 subs!'],
  [{ type: 'gift', quantity: 1, value: '1x' }, 'gifted a sub!'],
  [{ type: 'gift', platform: 'tiktok', giftName: 'Galaxy', value: '3x Galaxy' }, 'sent Galaxy'],
  [{ type: 'gift', platform: 'tiktok', value: '3x Gift' }, 'sent a gift'],
  [{ type: 'gift', platform: 'youtube', repeatCount: 5, giftName: 'Membership' }, 'gifted 5 memberships!'],
  [{ type: 'member_milestone', platform: 'youtube', months: 6 }, 'has been a member for 6 months'],
  [{ type: 'kofi_tip', provider: 'streamlabs', value: '5.00 USD' }, 'tipped $5.00!'],
  [{ type: 'raid', value: 1 }, 'is raiding with 1 viewer!'],
  [{ type: 'sub', value: 'Tier 1' }, 'subscribed (Tier 1)!'],
  [{ type: 'constructor' }, ''],
])('%o reads "%s"', (event, phrase) => {
  // The fields of a case are spread last, so its platform replaces 'twitch'; cases without one are
  // read as Twitch events.
  const sent = normalize({ kind: 'event', platform: 'twitch', ...event } as PlatformEvent);
  expect(eventPhrase(sent)).toBe(phrase);
});

test('of badges that say the same, the one with words stays', () => {
  const fans = { set_id: 'fansClub', url: 'a.png' };
  const texts = (...badges: object[]) => badgesOf(badges).map(({ kind, text }) => `${kind} ${text}`.trim());
  // The second badge replaces the first, its twin without words, and the third is dropped because
  // the words are already there.
  expect(texts(fans, { ...fans, text: 'Lv. 3' }, fans)).toEqual(['fansClub Lv. 3']);
  // Another url means they are no twins, so here the final filter removes the wordless one:
  // fansClub is a counted kind.
  expect(texts(fans, { set_id: 'fansClub', url: 'b.png', text: 'Lv. 3' })).toEqual(['fansClub Lv. 3']);
  // The vip badge has neither words nor a picture and goes; a picture alone is enough for mod.
  expect(texts({ set_id: 'vip' }, { set_id: 'mod', url: 'm.png' })).toEqual(['mod']);
});

test('the highest badge that has a colour tints the row', () => {
  const { badgeTints } = DEFAULTS.settings.vrChatOverlay;
  // One names its kind in set_id and the other in id, as badgeTint has to read both. The lower one
  // comes first, to show that the order of wearing does not count.
  const worn = [{ set_id: 'vip' }, { id: 'moderator' }];
  const tint = (changed = {}) =>
    badgeTint(worn, { badgeTintBackground: true, badgeTints: { ...badgeTints, ...changed } });
  expect(tint()).toBe(badgeTints.moderator.color);
  expect(tint({ moderator: { enabled: false, color: '#fff' } })).toBe(badgeTints.vip.color);
});

test('no outline, however wide a backup has it, ends the window', () => {
  const { vrChatOverlay } = DEFAULTS.settings;
  const outlined = (textOutlineWidth: number) =>
    textShadow({ ...vrChatOverlay, textOutline: true, textOutlineWidth }).split(', ');
  // Holds only while the defaults have the soft shadow off and a black outline.
  expect(outlined(1).slice(0, 2)).toEqual(['-1px -1px 0 #000000', '-1px 0px 0 #000000']);
  // The width is cut to 6, so 13 steps on each axis, less the centre.
  expect(outlined(100_000)).toHaveLength(13 * 13 - 1);
});
