/*
 * Checks the words on event pills from the record to the finished text. The events first pass
 * through the desktop's `normalize`, so the expectations cover both steps together and not the
 * pill's functions alone. The names and audiences at the end go straight to their functions.
 */
import { expect, test } from 'vitest';
import { normalize } from '../../../../desktop/platforms/normalize.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import { audienceWord, eventName, eventValue, type PillEvent, paidWords } from './pillWords.ts';

/** As the hub hands it on. */
const sent = (event: PillEvent) => normalize({ kind: 'event', ...event });

// Each row holds the event, the word for its kind and its value. Gifted subs and memberships read
// "5x", which is the wording of `valueWords`; had they counted as a plain gift, the second row
// would read "Membership ×5".
test.each([
  [{ type: 'gift', platform: 'twitch', value: 5 }, 'GIFT-SUBS', '5x'],
  [{ type: 'gift', platform: 'youtube', giftName: 'Membership', repeatCount: 5 }, 'GIFT MEMBERSHIPS', '5x'],
  [{ type: 'gift', platform: 'tiktok', giftName: 'Rose', repeatCount: 5 }, 'GIFT', 'Rose ×5'],
  [{ type: 'gift', platform: 'tiktok', repeatCount: 1 }, 'GIFT', 'gift'],
  [{ type: 'tip', platform: 'rumble', value: '$5' }, 'RANT', '$5.00'],
  [{ type: 'member_milestone', platform: 'youtube', months: 6 }, 'MEMBER', '6 months'],
  [{ type: 'kofi_tip', platform: 'kofi', value: '5.00 USD' }, 'KO-FI', '$5.00'],
  [{ type: 'kofi_tip', platform: 'kofi', provider: 'streamlabs' }, 'TIP', ''],
  [{ type: 'hype_train_begin', platform: 'twitch', value: {} }, 'HYPE-TRAIN-BEGIN', ''],
])('an event pill tells what happened: %o', (event, word, value) => {
  expect([eventMark(sent(event)), eventValue(sent(event))]).toEqual([word, value]);
});

// The sticker's text repeats its `giftName`, and that name is what makes `paidWords` return
// nothing. The spaces around " hi " are gone before `safeText`, which doesn't trim.
test.each([
  ['a Super Chat', { type: 'superchat', platform: 'youtube', text: ' hi ' }, 'hi'],
  ['a sticker', { type: 'superchat', platform: 'youtube', text: 'Owl', giftName: 'Owl' }, ''],
  ['a renewed sub', { type: 'sub', platform: 'twitch', text: 'hi' }, 'hi'],
  ['Stars, whose words are a chat line', { type: 'tip', platform: 'facebook', text: 'hi' }, ''],
  ['a join', { type: 'join', platform: 'instagram', text: 'joined' }, ''],
  ['a redemption, whose words are a chat line', { type: 'reward', platform: 'twitch', text: 'hi' }, ''],
])('words that came with %s', (_, event, words) => {
  expect(paidWords(sent(event))).toBe(words);
});

test('a pill names the viewer, if there is a name', () => {
  const named = (user: string | null) => eventName({ type: 'follow', platform: 'kick', user });
  // " Anon " isn't blank, so it is `isUnnamed` that recognises it, spaces and all; `null` becomes
  // an empty text first.
  expect([' Anon ', null, 'ANONYMOUS', 'ada'].map(named)).toEqual([
    ...['Anonymous', 'Anonymous', 'Anonymous', 'ADA'],
  ]);
  // `nobody` is no known audience and falls back to ON.
  expect(['mods_only', 'nobody'].map(audienceWord)).toEqual(['SUBS', 'ON']);
});
