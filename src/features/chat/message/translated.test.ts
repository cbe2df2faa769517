/*
 * Runs translated texts through `withEmotes` and flattens the pieces to strings, the url for a
 * picture and the text for the rest, so that one list shows both order and kind.
 */
import { expect, test } from 'vitest';
import type { ChatFragment } from '#shared/records.ts';
import { withEmotes } from './translated.ts';

const emote = (text: string): ChatFragment => ({ type: 'emote', text, url: `/${text}` });
const drawn = (text: string, ...emotes: string[]) =>
  withEmotes(text, emotes.map(emote)).map(part => (part.type === 'emote' ? part.url : part.text));

test('a translation keeps the pictures of emotes, wherever its language puts them', () => {
  expect(drawn('Kappa, twelve months!', 'Kappa')).toEqual(['/Kappa', ', twelve months!']);
  expect(drawn('十二か月Kappaです', 'Kappa')).toEqual(['十二か月', '/Kappa', 'です']);
  expect(drawn('so [emote:305:KEKW] [emote:306:KEKWait]', 'KEKW', 'KEKWait')).toEqual([
    ...['so ', '/KEKW', ' ', '/KEKWait'],
  ]);
  // `Kappa` directly before another letter is no emote, so `KappaPride` stays text. The bracket in
  // `:)` has to be escaped to match.
  expect(drawn('KappaPride :) $&', 'Kappa', ':)')).toEqual(['KappaPride ', '/:)', ' $&']);
  expect(drawn('plain')).toEqual(['plain']);
});
