import { spaceChinese } from '#shared/fill.ts';
import { getLanguage } from './index.ts';

/** "Twitch, YouTube and Kick", or with "or", as the reader's language lists things. */
export function formatList(items: readonly string[], word: 'and' | 'or' = 'and') {
  const language = getLanguage();
  // American English would put a comma before the last one.
  const format = new Intl.ListFormat(language === 'en' ? 'en-GB' : language, {
    style: 'long',
    type: word === 'or' ? 'disjunction' : 'conjunction',
  });
  if (language !== 'zh-TW') return format.format(items);
  return spaceChinese(Array.from(format.formatToParts(items), ({ value }) => value).join('\0'));
}
