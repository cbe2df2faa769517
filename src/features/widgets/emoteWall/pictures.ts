/*
 * Works out the picture addresses that a message sends over the emote wall, one entry for each
 * flight. picturesOf first turns away what the settings exclude, then treats chat lines and gifts
 * apart: a line is read for emotes and emoji, a gift repeats its one picture.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { emojiPicture } from '#shared/emojiPicture.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isNumber, isText } from '#shared/settings/rules.ts';
import { shownKind } from '#shared/shownKind.ts';

export type EmoteWall = Settings['emoteWall'];

/**
 * Flags are pairs of regional indicators, which are not pictographic and need a range of their
 * own.
 */
const EMOJI = /[\p{Extended_Pictographic}\u{1f1e6}-\u{1f1ff}]/u;
/**
 * Splitting by grapheme keeps an emoji of several code points whole, such as one with a skin tone.
 */
const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** A picture for every emoji of a text, repeats included. */
export const emojiPictures = (text: string): string[] =>
  EMOJI.test(text)
    ? Array.from(letters.segment(text), ({ segment }) => segment)
        .filter(letter => EMOJI.test(letter))
        .map(emojiPicture)
    : [];

function chatPictures({ text, fragments }: ShownMessage, { emojiFromText }: EmoteWall): string[] {
  const parts = Array.isArray(fragments) ? fragments : [{ type: 'text', text }];
  const emotes = parts.flatMap(part => (part.type === 'emote' && isText(part.url) ? [part.url] : []));
  const words = parts.map(part => (part.type === 'text' && isText(part.text) ? part.text : ''));
  // Emotes stand before emoji whatever their order in the line, so the cut in picturesOf drops
  // emoji first.
  return emojiFromText ? [...emotes, ...emojiPictures(words.join(''))] : emotes;
}

/** What a message sends over the wall. A gift counts whole; a line full of emotes is cut. */
export function picturesOf(message: ShownMessage, wall: EmoteWall): string[] {
  if (!wall.enabled || wall.platforms[message.platform] === false) return [];
  if (message.kind !== 'event') {
    if (message.sourceChannelId) return [];
    // A limit of 0 means 5, and a negative one lets a single picture through.
    return chatPictures(message, wall).slice(0, Math.max(1, wall.maxPerMessage || 5));
  }
  const { giftImageUrl, repeatCount } = message;
  if (shownKind(message) !== 'gift' || !isText(giftImageUrl) || !giftImageUrl || !wall.tiktokGifts) return [];
  // A count of 2.7 gives 2, and 0 or no number gives 1.
  const count = isNumber(repeatCount) ? Math.max(1, Math.floor(repeatCount)) : 1;
  return Array<string>(Math.min(count, Math.max(1, wall.maxParticles || 60))).fill(giftImageUrl);
}
