import type { CensorRule } from '../settings/censor.ts';

/**
 * Everyday words and phrases that look like a disguised word of the built-in list. Found by trying it on the most
 * common words of the languages that people chat in.
 */
const INNOCENT = new Set([
  // English
  ...['pen is', 'see men', 'in cell', 'in cells', 'in cst', 'incl'],
  ...['cream pie', 'cream pies', 'bulls hit', 'horses hit', 'are holes', 'strap on', 'wet back'],
  ...['shh it', 'shh its', 'ssh it', 'ssh its', 'sshh it', 'sshh its', 'horse hit', 'bull sitting'],
  ...['who re', 'who ring', 'he ll', 'good damn', 'good damned', 'good dammit', 'good damnit', 'good damit'],
  ...['toss er', 'a ss', 'as ss', 'ff s', 'pee do', 'pee doo'],
  ...['cummings', 'hellen', 'thts', 'whre', 'ccks', 'wther', 'bbies', 'bobbies', 'tty', 'ttyy', 'pfftr'],
  ...['assesment', 'assment', 'assest', 'arss'],
  // Spanish and Portuguese
  ...['por no', 'pé do', 'pe do', 'pé dos', 'pe dos', 'ar se', 'molestes', 'molesten'],
  // German and Dutch
  ...['bonner', 'dicken', 'dicker', 'pak is', 'wanken', 'bellende', 'bellenden', 'bellender'],
  // Danish, Norwegian and Swedish
  ...['heller', 'kyss', 'kyssen', 'kysser', 'slutt', 'slutten', 'slutter', 'åssen', 'kikke', 'skänker'],
  ...['bønner', 'böner', 'se men', 'se menn', 'år se', 'år ses', 'är se', 'är ses', 'hør ny', 'hör ny'],
  // Finnish and Estonian
  ...['kysy', 'pakki'],
  // French and Italian
  ...['râpe', 'râpes', 'râpé', 'râpée', 'râpés', 'rappe', 'schizzo', 'schizzi'],
  // Czech, Slovak and Slovenian
  ...['prvý', 'prvy', 'pak i', 'dám mít', 'sem en', 'pa ki'],
  // Hungarian and Romanian
  ...['sem én', 'in cel', 'în cel'],
  // At the end of a sentence: a company, a name, "whole" in Danish
  ...['inc!', 'ana!', 'heel!', 'hel!', 'pak!', 'ince!'],
]);

/** Everyday words hold these, and chat likes to spell such words out or to stretch them: "h e l l o", "yasssss". */
const IN_LONGER = new Set('ass asses arse arses hell tits crap semen bich ffs wth kys'.split(' '));

/** In no language does an innocent word hold these: they are caught in "clusterfuck", too. */
export const NEVER_INNOCENT: ReadonlySet<string> = new Set(['fuck', 'bitch', 'whore', 'faggot']);

const plain = (text: string) => text.toLowerCase().replace(/\s+/g, ' ');

const hasLetters = (text: string) => /\p{L}/u.test(text);

/** "45s", "A55" and "a $5", or even less: digits stand for letters only beside some. "a 5 s" is no word spread out. */
function isNumber(found: string) {
  const signs = found.replace(/\s+/g, '');
  if (!/\d/.test(signs)) return !hasLetters(signs);
  const letters = signs.replace(/\P{L}+/gu, '');
  return letters.length <= 2 && (signs.length < found.length || /^\P{L}*\p{L}*\P{L}*$/u.test(signs));
}

/**
 * Whether a text that a rule has caught is something else. A word that the streamer has listed as it is never is.
 * `isPart`: of a longer word that is stretched, or spelled out letter by letter.
 */
export function isInnocent(found: string, { from }: CensorRule, isPart: boolean) {
  if (isPart && IN_LONGER.has(from.toLowerCase())) return true;
  if (plain(found) === plain(from.trim())) return false;
  // "he!!!", "shhhh it"
  const said = plain(found).replace(/(.)\1{2,}/gu, '$1$1');
  return INNOCENT.has(said) || (hasLetters(from) && (isNumber(found) || found.endsWith('!!')));
}
