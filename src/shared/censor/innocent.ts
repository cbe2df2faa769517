import type { CensorRule } from '../settings/censor.ts';

/**
 * Everyday words and phrases that look like a disguised word of the built-in list. Found by trying it on the most
 * common words of the languages that people chat in.
 */
const INNOCENT = new Set([
  // English
  ...['pen is', 'see men', 'in cell', 'in cells', 'incl'],
  ...['cream pie', 'cream pies', 'bulls hit', 'horses hit'],
  // Spanish and Portuguese
  ...['por no', 'pé do', 'pe do', 'pé dos', 'pe dos', 'ar se', 'molestes', 'molesten'],
  // German and Dutch
  ...['dicken', 'dicker', 'pak is'],
  // Danish, Norwegian and Swedish
  ...['heller', 'kyss', 'kyssen', 'kysser', 'slutt', 'slutten', 'slutter', 'åssen', 'kikke', 'skänker'],
  ...['bønner', 'böner', 'se men', 'se menn', 'år se', 'år ses', 'är se', 'är ses', 'hør ny', 'hör ny'],
  // Finnish and Estonian
  ...['kysy', 'pakki'],
  // Czech, Slovak and Slovenian
  ...['prvý', 'prvy', 'pak i', 'dám mít', 'sem en', 'pa ki'],
  // Hungarian and Romanian
  ...['sem én', 'in cel', 'în cel'],
]);

const plain = (text: string) => text.toLowerCase().replace(/\s+/g, ' ');

const hasLetters = (text: string) => /\p{L}/u.test(text);

/** Whether a text that a rule has caught is something else. A word that the streamer has listed as it is never is. */
export function isInnocent(found: string, { from }: CensorRule) {
  if (plain(found) === plain(from.trim())) return false;
  // "455 viewers": digits stand for letters only beside some.
  return INNOCENT.has(plain(found)) || (hasLetters(from) && !hasLetters(found));
}
