import { longestLine } from '#shared/platforms/list.ts';
import { cut } from '#shared/settings/rules.ts';

const LINK = /:\/\/|\w\.\w/;

/** As much of a text as the chat of a platform takes in one message, in whole words: half a link leads nowhere. */
export function fitLine(platform: string, text: string): string {
  const longest = longestLine(platform);
  if (text.length <= longest) return text;
  const [, words = '', word = ''] = /^(.*)\s(\S*)$/s.exec(text.slice(0, longest + 1)) ?? [];
  // Some languages write whole sentences without a blank.
  const isWord = words.length > longest / 2 || LINK.test(word);
  return isWord && words.trim() ? words.trim() : cut(text, longest);
}
