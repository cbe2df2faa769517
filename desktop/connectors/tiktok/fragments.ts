/*
 * Turns a chat text and its emotes, or stickers alone, into the list of pieces to draw. Emotes
 * without a picture address are left out, and null tells the caller that there is nothing but
 * text.
 */
import type { ChatFragment } from '#shared/records.ts';
import { clamp, itemsOf, own } from '#shared/settings/rules.ts';
import { count, firstPicture } from './payload.ts';

const emote = (url: string): ChatFragment => ({ type: 'emote', url, text: '' });

/** The text with its emotes in their places, which count whole characters. Null without an emote to draw. */
export function buildChatFragments(text: string, emotes: unknown): ChatFragment[] | null {
  const placed = itemsOf(emotes)
    .map(item => ({
      place: count(own(item, 'placeInComment')),
      url: firstPicture(own(own(item, 'emote'), 'image')),
    }))
    .filter((item): item is { place: number; url: string } => item.url !== null)
    .sort((a, b) => a.place - b.place);
  if (!placed.length) return null;

  // Spreading splits by code point, so an emoji made of two UTF-16 units counts as one place.
  const characters = [...text];
  const fragments: ChatFragment[] = [];
  let done = 0;
  function writeTo(end: number) {
    if (end > done) fragments.push({ type: 'text', text: characters.slice(done, end).join('') });
    done = end;
  }
  for (const { place, url } of placed) {
    // For "hi you" with an emote at 3 this gives "hi ", the emote, then "you". A place past the
    // end is drawn last, and two emotes at one place get no empty text between them.
    writeTo(clamp(place, done, characters.length));
    fragments.push(emote(url));
  }
  writeTo(characters.length);
  return fragments;
}

/** Stickers that were sent without a word. */
export function stickerFragments(stickers: unknown[]): ChatFragment[] | null {
  const urls = stickers.map(sticker => firstPicture(own(sticker, 'image'))).filter(url => url !== null);
  return urls.length ? urls.map(emote) : null;
}
