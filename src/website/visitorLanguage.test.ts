/*
 * Checks where a visitor is redirected and which language a page takes, with `/pricing` as the
 * path that `listed` accepts. The rows of the first table give path, cookies, accepted languages,
 * user agent and the expected target, where null means to stay.
 */
import { expect, test } from 'vitest';
import { cookieLanguage, pageLanguage, redirectFor } from './visitorLanguage.ts';

const listed = (path: string) => path === '/pricing';
const PERSON = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)';

test.each([
  ['/', 'a=1; sd_lang=de', null, PERSON, '/de/'],
  ['/', 'sd_lang=en', 'fr', PERSON, null],
  ['/pricing', '', 'fr-CA,fr;q=0.9,en;q=0.8', PERSON, '/fr/pricing'],
  ['/', '', null, PERSON, null],
  ['/dashboard', 'sd_lang=de', 'de', PERSON, null],
  ['/es/', 'sd_lang=de', 'de', PERSON, null],
  ['/', 'sd_lang=de', 'de', 'Googlebot/2.1', null],
  ['/', 'sd_lang=de', 'de', '', null],
])('%s with "%s", "%s" and "%s" leads to %s', (path, cookies, accept, agent, target) => {
  expect(redirectFor(path, cookies, accept, agent, listed)).toBe(target);
});

test('a listed address is English; elsewhere the cookie wins over the browser', () => {
  expect(pageLanguage('/pricing', 'sd_lang=de', ['fr'], listed)).toBe('en');
  expect(pageLanguage('/dashboard', 'sd_lang=pt%2DBR', ['fr'], listed)).toBe('pt-BR');
  expect(pageLanguage('/dashboard', '', ['fr'], listed)).toBe('fr');
  // `other_sd_lang` must not pass for the cookie, and the broken escape makes decoding throw,
  // after which the raw text matches no language.
  expect(cookieLanguage('other_sd_lang=de; sd_lang=%E0%A4%A')).toBeNull();
});
