import type { ChatFragment, ChatLine } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { cut } from '#shared/settings/rules.ts';
import { tokenizeKeywords } from './keywords.ts';
import { emojiOnlyCount } from './text.ts';

/** A picture, or an emoji that stands for itself. */
export interface Emote {
  text: string;
  url?: string;
}

export type Piece =
  | { kind: 'space' | 'word' | 'keyword' | 'emoji'; text: string }
  | { kind: 'emote'; text: string; url: string };

/** A chat line as every look draws it. */
export interface PreparedMessage {
  /** The whole text, censored: what is translated, and what fonts are chosen for. */
  text: string;
  /** Censored and cut to the streamer's length. */
  body: readonly Piece[];
  /** Drawn large in place of the body, when the message is made of nothing else. */
  emotes: readonly Emote[] | null;
}

type Censor = (text: string) => string;
type Wording = Pick<Settings, 'maxChars' | 'keywords'>;

const CUT_MARK = '…';

const EMOJI_START = String.raw`(?:\p{Emoji_Presentation}|\p{Extended_Pictographic}(?=[\uFE0F\p{Emoji_Modifier}])|[\d#*](?=\uFE0F\u20E3))`;
const EMOJI_MORE = String.raw`(?:[\uFE0F\u20E3\p{Emoji_Modifier}\u{E0020}-\u{E007F}]|\u200D\p{Emoji})`;
/**
 * Emoji in a row. `\p{RGI_Emoji}` would say it shorter, but a browser needs a quarter of a second to get that ready:
 * every overlay would freeze at the first emoji of a stream.
 */
const EMOJI = new RegExp(`((?:${EMOJI_START}${EMOJI_MORE}*)+)`, 'u');

/** Emoji have a size of their own, and often stand right behind a word. */
const splitEmoji = (text: string): Piece[] =>
  text
    .split(EMOJI)
    .map((part, index): Piece => ({ kind: index % 2 === 1 ? 'emoji' : 'word', text: part }))
    .filter(piece => piece.text !== '');

const piecesOf = (text: string, keywords: readonly string[]): Piece[] =>
  tokenizeKeywords(text, keywords).flatMap(({ type, value }) => {
    if (type === 'emoji') return splitEmoji(value);
    return { kind: type === 'text' ? 'word' : type, text: value };
  });

/** The message body as words, blanks and emotes. An emote is as long as one letter. */
function splitRevealUnits(
  text: string,
  fragments: readonly ChatFragment[],
  { maxChars, keywords }: Wording,
): Piece[] {
  const whole: readonly ChatFragment[] = fragments.length > 0 ? fragments : [{ type: 'text', text }];
  const pieces: Piece[] = [];
  let room = maxChars > 0 ? maxChars : Number.POSITIVE_INFINITY;
  for (const fragment of whole) {
    if (room <= 0) return [...pieces, { kind: 'word', text: CUT_MARK }];
    if (fragment.type === 'emote') {
      pieces.push({ kind: 'emote', text: fragment.text, url: fragment.url });
      room -= 1;
      continue;
    }
    if (fragment.text.length > room)
      return [...pieces, ...piecesOf(cut(fragment.text, room) + CUT_MARK, keywords)];
    pieces.push(...piecesOf(fragment.text, keywords));
    room -= fragment.text.length;
  }
  return pieces;
}

function emotesOf(text: string, fragments: readonly ChatFragment[]): readonly Emote[] | null {
  const emotes = fragments.filter(({ type }) => type === 'emote');
  // Twitch and Kick send a plain text as a fragment too.
  if (emotes.length === 0)
    return emojiOnlyCount(text) > 0 ? Array.from(text.replace(/\s+/g, ''), emoji => ({ text: emoji })) : null;
  return fragments.every(({ type, text }) => type === 'emote' || text.trim() === '') ? emotes : null;
}

export function prepareMessage(message: ChatLine, wording: Wording, censor: Censor | null): PreparedMessage {
  const clean = (text: string | undefined) => (censor ? censor(text ?? '') : (text ?? ''));
  const text = clean(message.text);
  const fragments = (message.fragments ?? []).map(fragment =>
    fragment.type === 'text' ? { ...fragment, text: clean(fragment.text) } : fragment,
  );
  return {
    text,
    body: splitRevealUnits(text, fragments, wording),
    emotes: message.gigantify ? null : emotesOf(text, fragments),
  };
}
