import { getLanguage } from './index.ts';

/** "Twitch, YouTube, and Kick", or with "or", as the reader's language lists things. */
export const formatList = (items: readonly string[], word: 'and' | 'or' = 'and') =>
  new Intl.ListFormat(getLanguage(), {
    style: 'long',
    type: word === 'or' ? 'disjunction' : 'conjunction',
  }).format(items);
