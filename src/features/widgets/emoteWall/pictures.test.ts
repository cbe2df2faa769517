/*
 * Checks which pictures a message sends over the emote wall: the file names for emoji in a text,
 * then the number of pictures for chat lines and gifts as settings change.
 */
import { expect, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { line, passed } from '../../../../test/hub.ts';
import { type EmoteWall, emojiPictures, picturesOf } from './pictures.ts';

const { emoteWall } = DEFAULTS.settings;
const names = (text: string) => emojiPictures(text).map(url => /([^/]+)\.png$/.exec(url)![1]);

test('every emoji has the picture of all its parts', () => {
  // A skin tone joins its emoji in one name. The heart loses its variation selector, while the
  // rainbow flag below, a joined sequence, keeps it.
  expect(names('GG 👍🏽 ❤️ wow ❤️')).toEqual(['1f44d-1f3fd', '2764', '2764']);
  expect(names('🇩🇪👩‍🚀🏳️‍🌈')).toEqual(['1f1e9-1f1ea', '1f469-200d-1f680', '1f3f3-fe0f-200d-1f308']);
  // Digits and # have the Unicode property Emoji, but not the narrower one that the pattern asks
  // for.
  expect(names('no 123 # emoji')).toEqual([]);
});

test('a line full of emotes is cut, a gift flies once for each repeat', () => {
  const emote = { type: 'emote' as const, text: 'Kappa', url: 'kappa.png' };
  const count = (message: ShownMessage, change: Partial<EmoteWall> = {}) =>
    picturesOf(message, { ...emoteWall, ...change }).length;
  const full = line({ fragments: Array.from({ length: 12 }, () => emote) });
  expect(count(full)).toBe(5);
  expect(count(full, { platforms: { [full.platform]: false } })).toBe(0);
  // A platform that the map doesn't mention counts as on.
  expect(count(full, { platforms: {} })).toBe(5);
  expect(count(full, { enabled: false })).toBe(0);
  // Ten repeats pass the limit of five for a chat line; only maxParticles cuts them.
  const gift = passed('gift', { platform: 'tiktok', giftImageUrl: 'rose.png', repeatCount: 10 });
  expect([count(gift), count(gift, { maxParticles: 4 }), count(gift, { tiktokGifts: false })]).toEqual([
    10, 4, 0,
  ]);
  expect(count(passed('follow'))).toBe(0);
  const both = line({ fragments: [emote, { type: 'text', text: ' 🎉' }] });
  expect([count(both), count(both, { emojiFromText: false })]).toEqual([2, 1]);
});
