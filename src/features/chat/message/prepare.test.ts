/*
 * Checks how a raw chat line becomes pieces, large emotes and clean text, mostly through the same
 * entry point that the rows use. Small helpers build fragments and fill in a minimal message, so
 * each table row holds just what matters to its case. Several tests join the pieces again and
 * compare them with the input, which proves that splitting loses no character.
 */
import { expect, test } from 'vitest';
import type { ChatFragment, ChatLine } from '#shared/records.ts';
import { prepareMessage } from './prepare.ts';
import { emojiOnlyCount, safeText, wordUnits } from './text.ts';

const LOOK = { maxChars: 10, keywords: ['gg'] };
const emote = (text: string): ChatFragment => ({ type: 'emote', text, url: `/${text}.png` });
const text = (words: string): ChatFragment => ({ type: 'text', text: words });
/**
 * Text is empty unless a case gives one, so cases with fragments alone also show that the body
 * comes from the fragments.
 */
const prepare = (message: Partial<ChatLine>, censor: ((text: string) => string) | null = null) =>
  prepareMessage({ user: 'ada', platform: 'twitch', text: '', ...message }, LOOK, censor);
const bodyOf = (message: Partial<ChatLine>) =>
  prepare(message)
    .body.map(piece => piece.text)
    .join('');

// The limit is 10 UTF-16 units and the mark comes on top. The fire takes two units, so it would
// end at 11 and is dropped whole. An emote takes one: nine digits and Kappa fit exactly, while ten
// digits leave no room and the mark stands in its place.
test.each([
  ['a text that fits', { text: '0123456789' }, '0123456789'],
  ['a longer text', { text: '0123456789a' }, '0123456789…'],
  ['an emoji at the edge, which is never halved', { text: '012345678🔥' }, '012345678…'],
  [
    'an emote that counts as one letter',
    { fragments: [text('012345678'), emote('Kappa')] },
    '012345678Kappa',
  ],
  ['an emote behind a full text', { fragments: [text('0123456789'), emote('Kappa')] }, '0123456789…'],
])('%s is cut to the length that the streamer set', (_, message, shown) => {
  expect(bodyOf(message)).toBe(shown);
});

test.each([
  ['three fires with a blank', { text: '🔥🔥 🔥' }, 3],
  ['fires that came as a fragment', { text: '🔥🔥', fragments: [text('🔥🔥')] }, 2],
  ['a word and an emote', { text: 'gg 🔥' }, null],
  ['a heart that is text with a mark for its colour', { text: '❤️' }, null],
  ['emotes and blanks', { fragments: [emote('a'), text('  '), emote('b')] }, 2],
  ['blanks alone', { fragments: [text(' ')] }, null],
  ['an emote that was paid to be huge', { fragments: [emote('a')], gigantify: true }, null],
])('%s: large emotes or a text', (_, message, count) => {
  // Null stands for a message that is drawn as a text.
  expect(prepare(message).emotes?.length ?? null).toBe(count);
});

test.each([
  ['nice👍🏽ok', ['👍🏽']],
  ['👨‍👩‍👧‍👦,❤️‍🔥🏴‍☠️', ['👨‍👩‍👧‍👦', '❤️‍🔥🏴‍☠️']],
  ['☝🏿a🏴󠁧󠁢󠁳󠁣󠁴󠁿🇩🇪', ['☝🏿', '🏴󠁧󠁢󠁳󠁣󠁴󠁿🇩🇪']],
  ['1️⃣2⚡️3', ['1️⃣', '⚡️']],
  ['10™©', []],
])('whole emoji stand out from the words around them: %s', (words, emoji) => {
  // A limit of 0 means no limit, so long emoji sequences arrive uncut.
  const { body } = prepareMessage(
    { user: 'ada', platform: 'twitch', text: words },
    { ...LOOK, maxChars: 0 },
    null,
  );
  expect(body.map(({ text }) => text).join('')).toBe(words);
  // Neighbouring emoji form one piece, and digits or signs without an emoji mark stay in words.
  expect(body.filter(({ kind }) => kind === 'emoji').map(({ text }) => text)).toEqual(emoji);
});

test('texts are censored everywhere, emotes never, and keywords stand out with their comma', () => {
  const censor = (words: string) => words.replace('darn', '****');
  // The emote's name holds the censored word on purpose: names of emotes must come through
  // unchanged.
  const { text: whole, body } = prepare(
    { text: 'gg, darn', fragments: [text('gg, darn'), emote('darn')] },
    censor,
  );
  expect(whole).toBe('gg, ****');
  expect(body.map(({ kind, text }) => [kind, text])).toEqual([
    ['keyword', 'gg,'],
    ['space', ' '],
    ['word', '****'],
    ['emote', 'darn'],
  ]);
});

// A phrase may span several blanks, and its words come out as separate keywords. Plain words must
// match whole, so "hell" leaves "hello" alone, while scripts without blanks are searched inside a
// run. Case, punctuation and the kind of apostrophe don't count.
test.each([
  ['say Hello  World, hello', ['hello world', 'hell'], ['Hello', 'World,']],
  ['othello worlds', ['hello world'], []],
  ['我喜欢你好吗 ok', ['你好'], ['你好']],
  ['さすがgg!', ['gg', 'さすが'], ['さすが', 'gg!']],
  ['so hype! I don’t know', ['hype!', "don't"], ['hype!', 'don’t']],
  ['C++ rocks', ['c++ rocks'], ['C++', 'rocks']],
])('in %j, the keywords %j are found', (words, keywords, found) => {
  const { body } = prepareMessage(
    { user: 'ada', platform: 'twitch', text: words },
    { maxChars: 0, keywords },
    null,
  );
  expect(body.map(({ text }) => text).join('')).toBe(words);
  expect(body.filter(({ kind }) => kind === 'keyword').map(({ text }) => text)).toEqual(found);
});

test('letters appear one by one only where they keep their shape alone', () => {
  expect(wordUnits('abc')).toEqual(['a', 'b', 'c']);
  expect(wordUnits('hi👨‍👩‍👧é')).toEqual(['h', 'i', '👨‍👩‍👧', 'é']);
  // Scripts whose signs join or stack stay whole, as single letters would lose their shape.
  expect(wordUnits('สวัสดี')).toHaveLength(1);
  expect(wordUnits('नमस्ते')).toHaveLength(1);
  // An empty text is not "only emoji", so it never turns into large emotes.
  expect(emojiOnlyCount('')).toBe(-1);
});

test('viewers never read what a connector failed to put into words', () => {
  // Blanks around the failed text don't save it, but "[object]" is something a viewer could have
  // typed and stays.
  expect([12, true, null, {}, ' [object Object] ', '[object]'].map(safeText)).toEqual([
    ...['12', 'true', '', '', '', '[object]'],
  ]);
});
