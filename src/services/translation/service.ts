import { isList, toText } from '#shared/settings/rules.ts';
import type { Translation } from './translations.ts';

const SERVICE = 'https://translate.googleapis.com';

/** Answers in lists: first the sentences, each beginning with its translation, third the language of the text. */
export async function translate(text: string, target: string, service = SERVICE): Promise<Translation> {
  const query = new URLSearchParams({ client: 'gtx', sl: 'auto', tl: target, dt: 't', q: text });
  const response = await fetch(`${service}/translate_a/single?${query}`);
  if (!response.ok) throw new Error(`The translation service answered ${response.status}`);
  const answer: unknown = await response.json();
  const [sentences, , language] = isList(answer) ? answer : [];
  const translated = (isList(sentences) ? sentences : []).map(part => (isList(part) ? toText(part[0]) : ''));
  return { translated: translated.join(''), sourceLang: toText(language).toLowerCase() };
}
