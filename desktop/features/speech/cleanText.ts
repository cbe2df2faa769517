import { IN_WORD } from '#shared/censor/index.ts';
import type { CleanedText } from '#shared/contract/speech.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { cut, toNumber, toText } from '#shared/settings/rules.ts';
import { listedWord, splitList } from '#shared/wordLists.ts';
import { capitalsIn, linksIn, MENTIONS, TYPED_FACES, withoutLinks } from '../../platforms/botRules/index.ts';
import { withLaughter } from './laughter.ts';
import { sayable } from './sayable.ts';
import { whole } from './typedValues.ts';

/** Keycaps first: their digit is no emoji by itself. Skin tones, flags and what joins them belong to the run. */
const EMOJI =
  /(?:[0-9#*]\uFE0F?\u20E3|\p{Extended_Pictographic}|\p{Emoji_Modifier}|\p{Regional_Indicator}|\uFE0F|\u200D|[\u{E0020}-\u{E007F}])+/gu;
/** "...wait what" and "!! watch out" are none. */
const COMMAND = /^[!！/.\\][\p{L}\p{N}]/u;
/** Of a number, each digit counts. It never has so many of one. */
const REPEATED = /([^\p{N}\n\r])\1+|(\p{N})\2{15,}/gu;
/** "hahahaha", "no no no no" */
const REPEATED_PIECE = /(\p{L}{2,4}?|\p{L}{1,20}\s)\1{2,}/giu;

/** A bad word as its writer hides it, "f*ck"; not "*cough*you*cough*". */
const HALF_STARRED = /(?<![\p{L}*])[\p{Ll}\p{Lu}]+\*+[\p{Ll}\p{Lu}][\p{Ll}\p{Lu}*]*/gu;
/** Neither "2 * 3" nor "5~10". */
const STARS = /(?<!\p{N} ?)[*~]+|[*~]+(?! ?\p{N})/gu;

/** Not more than so many in a row. */
function shortened(text: string, most: number) {
  const pieces = Math.max(2, most);
  return text
    .replace(REPEATED, run => [...run].slice(0, most).join(''))
    .replace(REPEATED_PIECE, (run, piece: string) => run.slice(0, piece.length * pieces));
}

const squash = (text: string) => text.replace(/\s+/g, ' ').trim();

/** All in capital letters. */
function isYelling(text: string) {
  const { capitals, letters } = capitalsIn(text);
  return text.length >= 6 && letters >= 4 && capitals === letters;
}

const WORD = `(?:${IN_WORD.source})`;
const startsWithWord = new RegExp(`^${WORD}`, 'u');
const endsWithWord = new RegExp(`${WORD}$`, 'u');

/**
 * "lol=laugh out loud", whole words only. Signs such as "<3" are no part of a word and match anywhere, and so do words of
 * languages that have no blank between them. A Japanese keyboard types "＝".
 */
function replaceWord(text: string, item: string) {
  const at = item.search(/[=＝]/);
  const word = item.slice(0, Math.max(0, at)).trim();
  if (!word) return text;
  const before = startsWithWord.test(word) ? `(?<!${WORD})` : '';
  const after = endsWithWord.test(word) ? `(?!${WORD})` : '';
  const literal = word.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
  const spoken = item.slice(at + 1).trim();
  return text.replace(new RegExp(before + literal + after, 'giu'), () => spoken);
}

/** What would be read of a chat text by the rules of its platform. It remembers nothing. */
export function cleanTtsText(
  rules: Partial<ReadAloudRules>,
  input: unknown,
  censor = (text: string) => text,
): CleanedText {
  const removed: string[] = [];
  let text = toText(input).trim();
  function takeOut(pieces: RegExp, instead = '') {
    removed.push(...(text.match(pieces) ?? []));
    text = squash(text.replace(pieces, instead));
  }

  if (rules.skipCommands && COMMAND.test(text)) return { skip: 'command', removed };
  if (rules.skipLinks && linksIn(text).length > 0) return { skip: 'link', removed };
  const blockedIn = (words: string) => listedWord(toText(rules.blockedWords), words);
  const word = blockedIn(text);
  if (word) return { skip: 'blockedWord', word, removed };

  if (rules.stripUrls) {
    removed.push(...linksIn(text).map(({ typed }) => typed));
    text = squash(withoutLinks(text));
  }
  if (rules.stripEmojis) takeOut(EMOJI);
  if (rules.stripMentions) takeOut(MENTIONS);

  // A voice says "asterisk" for each star.
  takeOut(HALF_STARRED, ' ');
  takeOut(STARS, ' ');
  const most = whole(rules.collapseRepeats);
  if (most > 0) text = shortened(text, most);
  // An emoji in its middle hid it until now.
  const hidden = blockedIn(text);
  if (hidden) return { skip: 'blockedWord', word: hidden, removed };
  if (rules.lowercaseIfYelling && isYelling(text)) text = text.toLowerCase();
  text = withLaughter(splitList(rules.replacements).reduce(replaceWord, text));
  if (rules.stripEmojis) takeOut(TYPED_FACES, ' ');
  // "@da12345mn": without its number, a name may be another word.
  const names = new Map((text.match(MENTIONS) ?? []).map(name => [name, censor(sayable(name)).trim()]));
  const named = [...names.values()].map(blockedIn).find(Boolean);
  if (named) return { skip: 'blockedWord', word: named, removed };
  text = text.replace(MENTIONS, typed => (names.get(typed) ? `@${names.get(typed)}` : '')).trim();

  if (!text) return { skip: 'empty', removed };
  if (rules.skipEmoteOnly && !/\p{L}/u.test(text)) return { skip: 'emoteOnly', removed };
  const shortest = toNumber(rules.minLength) || 1;
  if (text.length < shortest) return { skip: 'tooShort', limit: shortest, removed };
  const longest = whole(rules.maxLength);
  if (longest <= 0 || text.length <= longest) return { text, removed };
  if (!rules.truncateLong) return { skip: 'tooLong', limit: longest, length: text.length, removed };
  return { text: cut(text, longest).trimEnd(), removed, cut: true };
}
