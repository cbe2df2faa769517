import { Written } from './written.ts';

const asText = (value: unknown) => (value === null || value === undefined ? '' : String(value));

/** What a word becomes with the article that follows: "in" and "il tuo telefono" make "nel tuo telefono". */
const MELTED: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  es: { '': 'el', de: 'del', a: 'al' },
  fr: { '': 'le les', de: 'du des', à: 'au aux' },
  it: {
    '': "il lo la i gli le l'",
    di: "del dello della dei degli delle dell'",
    a: "al allo alla ai agli alle all'",
    da: "dal dallo dalla dai dagli dalle dall'",
    in: "nel nello nella nei negli nelle nell'",
    su: "sul sullo sulla sui sugli sulle sull'",
  },
  'pt-BR': {
    '': 'o a os as',
    de: 'do da dos das',
    em: 'no na nos nas',
    a: 'ao à aos às',
    por: 'pelo pela pelos pelas',
  },
};

/** "Nel" of "In" and "il"; nothing where the two stay apart. */
function melt(before: string, article: string | undefined, language: string) {
  const word = before.toLowerCase().trim();
  const forms = MELTED[language];
  if (!article || !word || !forms || !Object.hasOwn(forms, word)) return undefined;
  const melted = forms[word]!.split(' ')[forms['']!.split(' ').indexOf(article)];
  const isFirst = before.toLowerCase() !== before;
  return melted && isFirst ? melted.charAt(0).toUpperCase() + melted.slice(1) : melted;
}

const MASCULINE = ['YouTube', 'Kick', 'TikTok', 'TikTok LIVE', 'Instagram', 'Facebook', 'Rumble'];
/** Brazilians give platforms an article, which their names come without. */
const ARTICLES = new Map([['Twitch', 'a'], ...MASCULINE.map(name => [name, 'o'] as const)]);

/** "Em" before "Twitch e Kick" makes "Na Twitch e no Kick". */
function joinPlatforms(before: string, value: string) {
  if (!/^(?:em|de) $/i.test(before)) return null;
  const named = value.split(/(?<=, | e )/).map((part, at) => {
    const article = ARTICLES.get(part.replace(/, $| e $/, ''));
    return article && `${melt(at === 0 ? before : before.toLowerCase(), article, 'pt-BR')} ${part}`;
  });
  return named.every(Boolean) ? named.join('') : null;
}

function join(before: string, value: string, language: string) {
  const platforms = language === 'pt-BR' && joinPlatforms(before, value);
  if (platforms) return platforms;
  const article = /^(?:\p{Ll}+(?= )|l')/u.exec(value)?.[0];
  const melted = melt(before, article, language);
  return article && melted ? melted + value.slice(article.length) : before + value;
}

const SIGN = '[\\p{Script=Han}\\u3001-\\u301f\\uff01-\\uff5e]';
const BETWEEN_SIGNS = new RegExp(`(?<=${SIGN}) ?\\0+ ?(?=${SIGN})`, 'gu');
const BESIDE_LATIN =
  /(?<=\p{Script=Han})\0+(?=[\p{Script=Latin}\d])|(?<=[\p{Script=Latin}\d%])\0+(?=\p{Script=Han})/gu;

/** Chinese has a blank beside Latin letters and digits, and none between its own signs. Where pieces meet, "\0" stands. */
export const spaceChinese = (text: string) =>
  text.replace(BETWEEN_SIGNS, '').replace(BESIDE_LATIN, ' ').replaceAll('\0', '');

/**
 * Puts values into a sentence. Viewers choose some of the values and streamers some of the texts: only own members
 * count, and "$&" is text.
 */
export function fill(
  text: unknown,
  values?: Readonly<Record<string, unknown>> | null,
  language = 'en',
): string {
  if (!values) return asText(text);
  const isChinese = language === 'zh-TW';
  const filled = asText(text).replace(
    /((?<!\p{L})\p{L}+ )?\{(\w+)\}/gu,
    (typed, before: string = '', name: string) => {
      const value = Object.hasOwn(values, name) ? values[name] : null;
      if (value === null || value === undefined) return typed;
      const written = value instanceof Written ? value.in(language) : asText(value);
      return isChinese ? `${before}\0${written}\0` : join(before, written, language);
    },
  );
  return isChinese ? spaceChinese(filled) : filled;
}
