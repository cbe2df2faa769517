/*
 * Tests the translator with its helpers for filling texts, matching languages and loading
 * catalogs. Most cases build their own translator or call a pure function, so no language carries
 * over from one test to the next. Only the first reads catalogs from a folder; the last feeds in
 * loaders of its own to control when one fails.
 */
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { dollars } from '#shared/dollars.ts';
import { fill } from '#shared/fill.ts';
import { amount, decimal, inARow } from '#shared/written.ts';
import { createTranslator, matchLanguage, parseAcceptLanguage, resolveLanguage } from './core.ts';
import { openCatalogs } from './node.ts';
import { createParts } from './parts.ts';

let warn: ReturnType<typeof vi.spyOn>;
// Keeps expected warnings out of the test output and records them for the assertions.
beforeEach(() => {
  warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('what a language lacks shows in English, and every file of a part counts', () => {
  const { t, tp, spoken } = openCatalogs(join(import.meta.dirname, '..', '..', 'test', 'locales'));
  const viewers = (count: number, language: string) =>
    tp(count, '{count} viewer', '{count} viewers', null, language);

  // "Tips [carousel]" has no German text, so it falls back to English without its note.
  // "constructor" must come back as itself, not as a member that objects inherit.
  expect(
    ['Stream [rail]', 'Tips [carousel]', 'Empty', 'constructor'].map(text => t(text, null, 'de')),
  ).toEqual(['Übertragung', 'Tips', 'Empty', 'constructor']);
  expect(t('Stream [rail]')).toBe('Stream');
  expect([1, 1234].map(count => viewers(count, 'de'))).toEqual(['1 Person sieht zu', '1.234 Leute sehen zu']);
  // Polish has separate forms for one, for few (3) and for many (5), chosen by Intl.PluralRules.
  expect([1, 3, 5].map(count => viewers(count, 'pl'))).toEqual(['1 widz', '3 widzowie', '5 widzów']);
  // Russian has no catalog here; 0.5 would take the missing form "other" in Polish.
  expect([viewers(1, 'ru'), viewers(0.5, 'pl')]).toEqual(['1 viewer', '0,5 viewers']);
  // With no Russian catalog the texts come out in English, so a screen reader must use an English
  // voice.
  expect(['pl', 'ru'].map(spoken)).toEqual(['pl', 'en']);
  expect(warn).not.toHaveBeenCalled();
});

test('numbers and rows of names are written as the language of their sentence writes them', () => {
  const { t } = createTranslator();
  // These values carry no finished text: the same three are written anew for each language, down
  // to the comma between the names.
  const size = { kbps: amount(6000), s: decimal(8.26), names: inARow(['Twitch', 'Kick']) };
  expect(['en', 'de', 'ja'].map(language => t('{names}: {kbps} kbps, {s} s', size, language))).toEqual([
    'Twitch, Kick: 6,000 kbps, 8.3 s',
    'Twitch, Kick: 6.000 kbps, 8,3 s',
    'Twitch、Kick: 6,000 kbps, 8.3 s',
  ]);
});

test('dollars are told from the own money of those who write "$" too', () => {
  const { formatNumber } = createTranslator();
  // Intl may put a non-breaking space between amount and sign; a plain one makes the results
  // comparable.
  const five = (language: string) => formatNumber(5, dollars(0), language).replace(/\s/g, ' ');
  expect(['en', 'fr', 'pt-BR', 'es', 'zh-TW'].map(five)).toEqual(['$5', '5 $', 'US$ 5', '5 US$', 'US$5']);
});

test('names of viewers are filled in as they are, and nothing else is', () => {
  const values = { name: '$& {count}', none: null };
  // "$&" would be a pattern to String.replace, and the "{count}" inside the name must not be
  // filled in a second pass. A null value leaves its placeholder standing.
  expect(fill('{name} {count} {none} {constructor}', values)).toBe('$& {count} {count} {none} {constructor}');
  expect([fill(null, values), fill(7), fill('{name}')]).toEqual(['', '7', '{name}']);
});

// Prepositions merge with the article that opens the value, and in Portuguese each platform in a
// list gets its own. "illo" merely begins like an article, "Ana e Kick" is not all platforms, and
// English merges nothing, so those three stay unchanged.
test.each([
  ['it', 'In {who}, da {who} {n}', "l'app", "Nell'app, dall'app 2"],
  ['it', 'Rispetto a {who}, di {who}', 'i 7 giorni prima', 'Rispetto ai 7 giorni prima, dei 7 giorni prima'],
  ['it', 'tra {who}, in {who}', 'illo', 'tra illo, in illo'],
  ['fr', 'Lecture de {who}', 'les abonnés', 'Lecture des abonnés'],
  ['pt-BR', 'em {who}', 'a página', 'na página'],
  ['pt-BR', 'Em {who}. Login de {who}', 'Twitch', 'Na Twitch. Login da Twitch'],
  ['pt-BR', 'Entre em {who}', 'Twitch, Kick e YouTube', 'Entre na Twitch, no Kick e no YouTube'],
  ['pt-BR', 'Chat de {who}', 'Ana e Kick', 'Chat de Ana e Kick'],
  ['en', 'a {who}', 'el Niño', 'a el Niño'],
])('in %s, "%s" melts into the article of "%s"', (language, text, who, written) => {
  expect(fill(text, { who, n: 2 }, language)).toBe(written);
});

// The template has blanks around the first placeholder and none around the last, so blanks must be
// both removed and added.
test.each([
  ['OBS', '在 OBS 開播，2 次。等 OBS 恢復'],
  ['你的手機', '在你的手機開播，2 次。等你的手機恢復'],
  ['7 天', '在 7 天開播，2 次。等 7 天恢復'],
])('Chinese keeps a blank beside "%s" only where it has Latin letters or digits', (who, written) => {
  expect(fill('在 {who} 開播，{n} 次。等{who}恢復', { who, n: 2 }, 'zh-TW')).toBe(written);
});

// Tags are tried in order, each first exactly and then by its base: "de-AT" finds no exact match
// and gives "de". Empty, null and unsupported entries are passed over.
test.each([
  [['xx', 'de-AT'], 'de'],
  ['es_MX', 'es'],
  ['PT', 'pt-BR'],
  ['zh-HK', 'zh-TW'],
  [['', null, 'nl'], null],
])('the wanted languages %j give %s', (wanted, code) => {
  expect(matchLanguage(wanted)).toBe(code);
});

test('a saved choice wins over the computer, even one that is no language', () => {
  expect(resolveLanguage('auto', ['nl', 'fr-CA'])).toBe('fr');
  // An unknown saved code gives English; the computer's French is not consulted.
  expect(resolveLanguage('xx', ['fr'])).toBe('en');
  // A tag without a weight counts as 1, so fr-CA leads. German and Italian tie at 0.9 and keep the
  // header's order, while "*" and a weight of 0 drop out.
  expect(parseAcceptLanguage('en;q=0.5, *, fr-CA, de;q=0.9, ja;q=0, it;q=0.9')).toEqual([
    'fr-CA',
    'de',
    'it',
    'en',
  ]);
});

test('distances in time are rounded to the nearest unit, ago and ahead alike', () => {
  const { formatRelative, formatDate } = createTranslator();
  const now = Date.UTC(2025, 0, 1);
  const at = (seconds: number) => formatRelative(now + seconds * 1000, now);
  // A day exactly is no longer below the limit for hours, so it reads "yesterday"; 45 days are 1.5
  // months of 30 days and round to 2.
  expect([-90, 90, 0, -86_400, 45 * 86_400].map(at)).toEqual([
    '2 minutes ago',
    'in 2 minutes',
    'now',
    'yesterday',
    'in 2 months',
  ]);
  // Intl throws on an invalid date, so these must be caught before formatting.
  expect([formatRelative('soon'), formatDate(null), formatDate('nonsense')]).toEqual(['', '', '']);
});

test('a page switches once its texts are there; a part that failed is tried again', async () => {
  const translator = createTranslator();
  // Fails on the first call and succeeds from the second on.
  const common = vi
    .fn<() => Promise<{ default: unknown }>>()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ default: { Save: 'Speichern' } });
  const site = vi.fn(async () => ({ default: { Help: 'Hilfe' } }));
  const { startLanguage, withParts } = createParts(translator, { 'de/common': common, 'de/site': site });

  // The switch to German goes ahead although the common texts failed; "Save" just stays English
  // until they arrive.
  await startLanguage('de', ['app']);
  expect([translator.getLanguage(), translator.t('Save')]).toEqual(['de', 'Save']);
  expect(warn).toHaveBeenCalledWith("[i18n] couldn't load de/common: offline");

  // Passes on the result of the import, here a plain string, once the site's texts are asked for
  // in the current language.
  expect(await withParts(['site'], async () => 'module')).toBe('module');
  await startLanguage('de', ['app']);
  expect([translator.t('Save'), translator.t('Help')]).toEqual(['Speichern', 'Hilfe']);
  // A part that has loaded is not fetched again by the second start.
  expect(site).toHaveBeenCalledTimes(1);
});
