/*
 * Checks how a language prefix is taken off an address and put on one, and which addresses must
 * stay as they are.
 */
import { expect, test } from 'vitest';
import { langPath, splitLang } from './siteLang.ts';

test.each([
  ['/es/pricing', 'es', '/pricing'],
  ['/pt-br', 'pt-BR', '/'],
  ['/es/', 'es', '/'],
  ['/xx/pricing', null, '/xx/pricing'],
  ['/estate', null, '/estate'],
  [undefined, null, '/'],
])('%s is the %s address of %s', (address, language, path) => {
  expect(splitLang(address)).toEqual({ language, path });
});

// An address that already has a prefix keeps it, and constructor gets none because only own keys
// of the prefix table count.
test.each([
  ['es', '/pricing#faq', '/es/pricing#faq'],
  ['zh-TW', '/?from=app', '/zh-tw/?from=app'],
  ['de', '/es/pricing', '/es/pricing'],
  ['en', '/pricing', '/pricing'],
  ['constructor', '/pricing', '/pricing'],
  ...['/api/x', '/robots.txt', '/guide/start.md', '//other.test/x', 'https://other.test/x'].map(address => [
    'es',
    address,
    address,
  ]),
])('in %s, %s is %s', (language, address, path) => {
  expect(langPath(language!, address!)).toBe(path);
});
