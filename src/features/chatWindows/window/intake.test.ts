/*
 * Checks the rules that sort incoming messages into rows, cards and passing activity, and then the
 * rules for drawing rows and for telling of a removal. The intake runs against a real gift stack
 * whose drawing and chime do nothing, so the stack itself decides whether an event gets a card.
 * The later tests call `visibleRows` and `deletionNote` directly with small made-up rows.
 */
import { expect, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { normalize } from '../../../../desktop/platforms/normalize.ts';
import { createGiftStack } from '../../alerts/gifts/index.ts';
import { deletionNote } from './deletionNote.ts';
import { createIntake } from './intake.ts';
import { visibleRows } from './visibleRows.ts';

const { vrChatOverlay, giftAlertOverlay } = DEFAULTS.settings;

/** Where an event goes. */
function place(event: object, { window = {}, gifts: own = {}, missed = false } = {}) {
  // The callbacks overwrite this when they show something. It stays as it is when the intake turns
  // an event down without calling either with success.
  let gone = 'nowhere';
  const gifts = createGiftStack({ draw() {}, chime() {} });
  const takes = createIntake({
    showSupporter(message, settings) {
      const isCard = gifts.showGift(message, settings);
      if (isCard) gone = 'card';
      return isCard;
    },
    showActivity() {
      gone = 'activity';
    },
  });
  // The case's own fields are spread last, so a case can replace the kind, the platform or the
  // user.
  const message = normalize({ kind: 'event', platform: 'twitch', user: 'Ann', ...event } as ShownMessage);
  const isRow = takes(message, { ...vrChatOverlay, ...window }, { ...giftAlertOverlay, ...own }, missed);
  gifts.clear();
  if (!isRow) return gone;
  // An event shown as activity never becomes a row, so a card is all that can come along with one.
  return gone === 'card' ? 'card and row' : 'row';
}

/**
 * These replace the whole of the default `eventTypes`, as the spread in `place` is shallow. A name
 * that is missing here counts as on, unless the platform has a switch for it.
 */
const noFollows = { eventTypes: { follow: false } };
const noTips = { eventTypes: { tip: false, member: false } };
const tip = { platform: 'kofi', type: 'kofi_tip' };
const bomb = { type: 'gift', eventClass: 'gift_sub', quantity: 10 };
// Each case holds a title, the event, the options and the expected place. `missed` skips the card,
// which leaves the decision to the window's switches. The ten gifted subs show both sides: live
// they are a card although events are off, and missed they are a row. A hidden viewer's gift is
// still a row here, because `visibleRows` is what leaves it out later.
test.each([
  ['a line of chat', { kind: 'chat', text: 'hi' }, {}, 'row'],
  ['a follow', { type: 'follow' }, {}, 'row'],
  ['a follow that is off', { type: 'follow' }, { window: noFollows }, 'nowhere'],
  ['the same after a reload', { type: 'follow' }, { window: noFollows, missed: true }, 'nowhere'],
  [
    'a follow that is off on another platform',
    { type: 'follow' },
    { window: { eventTypesByPlatform: { tiktok: { follow: false } } } },
    'row',
  ],
  [
    'a tip by Streamlabs, with tips off',
    { ...tip, provider: 'streamlabs' },
    { window: noTips, missed: true },
    'nowhere',
  ],
  ['one by Ko-fi, which has a switch of its own', tip, { window: noTips, missed: true }, 'row'],
  [
    'a month more as a member, with members off',
    { platform: 'youtube', type: 'member_milestone' },
    { window: noTips },
    'nowhere',
  ],
  ['gifted subs, though events are off', bomb, { window: { showEvents: false } }, 'card'],
  ['gifted subs of before', bomb, { missed: true }, 'row'],
  ['who was given one of them', { type: 'sub', isGift: true }, {}, 'nowhere'],
  [
    'who was given a membership, with members off',
    { platform: 'youtube', type: 'gift_received' },
    { window: noTips, gifts: { showGiftRecipients: true } },
    'nowhere',
  ],
  ['a Super Chat with words', { platform: 'youtube', type: 'superchat', text: 'hi mum' }, {}, 'card and row'],
  ['one without', { platform: 'youtube', type: 'superchat', text: '' }, {}, 'card'],
  ['a gift by somebody hidden', bomb, { window: { hiddenUsers: [' @ann'] } }, 'row'],
  [
    'their follow on TikTok',
    { platform: 'tiktok', type: 'follow' },
    { window: { hiddenUsers: ['Ann'] } },
    'nowhere',
  ],
  ['a raid, which gets no card', { type: 'raid' }, {}, 'row'],
  ['a viewer who joins', { type: 'join' }, {}, 'activity'],
  ['one who joined before', { type: 'join' }, { missed: true }, 'nowhere'],
  ['a follow on TikTok', { platform: 'tiktok', type: 'follow' }, {}, 'activity'],
])('%s', (_, event, options, where) => {
  expect(place(event, options)).toBe(where);
});

test('the window draws its newest rows, without what it hides', () => {
  // No arrival time is set, so no row is old enough to run out, whatever duration the defaults
  // hold.
  const row = (id: number, fields: object = {}) =>
    ({ id, platform: 'twitch', user: 'Ann', text: '', ...fields }) as never;
  const reward = { kind: 'event', type: 'reward', rewardTitle: 'Hydrate ' };
  const rows = [
    row(1),
    row(2, { user: 'NightBot' }),
    row(3, reward),
    row(4, { ...reward, platform: 'kick' }),
    row(5),
  ];
  // Written differently from the rows on purpose: case, spaces and the @ must not matter for a
  // name, nor case and outer spaces for a title.
  const hidden = { ...vrChatOverlay, hiddenUsers: [' @nightbot '], redeemHiddenTitles: ['hydrate'] };
  const shown = (settings: object, chosen?: number) =>
    visibleRows(rows, { ...hidden, ...settings }, chosen).map(({ id }) => id);
  // Row 2 goes by its user and row 3 by its title. Row 4 has the same title but stays, since
  // titles are only hidden on Twitch.
  expect(shown({})).toEqual([1, 4, 5]);
  expect(shown({ showEvents: false })).toEqual([1, 5]);
  // Three rows pass the filter, so the cut is at 3 - 2 = 1. That keeps 4 and 5, which are then
  // turned round.
  expect(shown({ scrollbackEnabled: false, maxVisible: 2, newestPosition: 'top' })).toEqual([5, 4]);
  // The cut at 3 - 1 = 2 leaves only row 5, and the chosen row 1 is kept in spite of it.
  expect(shown({ scrollbackEnabled: false, maxVisible: 1 }, 1)).toEqual([1, 5]);
});

test('a removal is told in one line without its words', () => {
  const row = (user: string, type?: string, wordsId?: string) =>
    ({ platform: 'kick', user, type, wordsId, text: 'bad' }) as never;
  expect(deletionNote([row('Ann'), row('Ann')])).toMatchObject({
    type: 'mod_delete',
    platform: 'kick',
    user: 'Ann',
  });
  // With two viewers no single name would be right, so the note carries none.
  expect(deletionNote([row('Ann'), row('Bob')])).toMatchObject({ user: '' });
  expect(deletionNote([row('Ann')])).not.toHaveProperty('text');
  // A note and a reward whose words have a line of their own are both left out, which leaves as
  // little to tell as an empty list.
  const told = [row('', 'mod_delete'), row('Ann', 'reward', 'r 1 hi')];
  expect([deletionNote([]), deletionNote(told)]).toEqual([null, null]);
});
