/*
 * Checks detection, the store that asks for translations, and the rules for reading and showing
 * one. The store runs here with the real detectLanguage and a fake translate, so the number of
 * calls shows which texts were held back before the request.
 */
import { expect, test, vi } from 'vitest';
import { detectLanguage } from './detect.ts';
import { createTranslations, readTranslation, shouldShowTranslation } from './translations.ts';

test.each([
  ['eres muy bueno en este juego', 'es'],
  ['what game are you playing today', 'en'],
  ['привет всем, что за игра', 'ru'],
  ['すごい！', 'ja'],
  ['https://example.com/una-pagina-muy-buena @alguien', ''],
  ['gg wp', ''],
  ['བཀྲ་ཤིས་བདེ་ལེགས།', 'und'],
])('"%s" is written in "%s"', async (text, language) => {
  // Empty and "und" differ for the store: ask never sends a text without a language, but "und" is
  // unlike the target "en" and would be sent.
  expect(await detectLanguage(text)).toBe(language);
});

test('each foreign text is asked for once, and a failure is final', async () => {
  const translate = vi.fn(async (text: string) => {
    if (text.startsWith('was')) throw new Error('busy');
    return { translated: 'you are very good at this', sourceLang: 'es' };
  });
  const { ask, find } = createTranslations(translate);
  const spanish = 'eres muy bueno en esto';
  // The first ask notes its key before it awaits anything, so the second returns at once; the
  // later one finds the kept answer.
  await Promise.all([ask(spanish, 'en'), ask(spanish, 'en')]);
  await ask(spanish, 'en');
  expect(find(spanish, 'en')?.translated).toBe('you are very good at this');
  expect(translate).toHaveBeenCalledTimes(1);

  const german = 'was spielst du heute für ein Spiel';
  // The failure is kept as an empty translation, so the second round asks nothing: one Spanish
  // call and one German make two.
  for (let times = 0; times < 2; times++) await ask(german, 'en');
  expect(find(german, 'en')?.translated).toBe('');
  expect(translate).toHaveBeenCalledTimes(2);

  await ask('this one is English already', 'en');
  expect(translate).toHaveBeenCalledTimes(2);
});

test.each([
  ['hola', 'en', 'hello', 'es', true],
  ['hello', 'en', 'hello there', 'en', false],
  ['GG everyone', 'en', ' gg everyone', 'fr', false],
  ['すごい', 'en', 'すごいです', 'ja', false],
  ['wow', 'ja', 'すごい', 'en', true],
  ['hola', 'en', '', 'es', false],
])('"%s" for "%s" readers as "%s" from "%s"', (text, target, translated, sourceLang, shown) => {
  // Japanese readers skip the check for foreign letters, which holds for Latin targets alone.
  expect(shouldShowTranslation(text, target, { translated, sourceLang })).toBe(shown);
});

test('a message may bring anything as its translation', () => {
  expect([undefined, 'hello', {}, { translated: 'hello', sourceLang: 'ES' }].map(readTranslation)).toEqual([
    null,
    null,
    { translated: '', sourceLang: '' },
    { translated: 'hello', sourceLang: 'es' },
  ]);
});
