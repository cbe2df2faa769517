/*
 * Checks the scoring on a small made-up list and then the index built from the navigation. The
 * first part fixes which entries a query finds and in what order. The second builds the index in
 * German and searches it with German and English words, to see where they land.
 */
import { expect, test } from 'vitest';
import { addMessages, setLanguage } from '../../i18n/index.ts';
import { navSections } from '../nav/pages.ts';
import { buildPaletteIndex, type PaletteEntry } from './entries.ts';
import { scorePaletteEntries } from './score.ts';

const entry = (label: string, rest: Partial<PaletteEntry> = {}): PaletteEntry => ({
  id: label,
  kind: 'page',
  icon: 'info',
  label,
  labelEn: label,
  path: '',
  pathEn: '',
  keywords: '',
  ...rest,
});

const ENTRIES = [
  entry('Alerts: Scene Editor', { keywords: 'alerts' }),
  entry('Volume', { kind: 'setting', path: 'Alerts · Alert Box', pathEn: 'Alerts · Alert Box' }),
  entry('Alerts: Alert Box', { keywords: 'alerts' }),
  entry('TTS: Voices', { keywords: 'speech tts' }),
  entry('Sprachausgabe: Motor', { labelEn: 'TTS: Engine' }),
  entry('Goals'),
  entry('İzleyiciler', { labelEn: 'Viewers' }),
  entry('Diğer izleyiciler', { labelEn: 'Other viewers' }),
  entry('視聴者', { kind: 'setting' }),
  entry('分析：視聴者'),
];

// For 'alert box' the page scores 180 + 135 + 8 = 323, and 'Volume', which matches by its path
// alone, 90 + 67.5 = 157.5. 'gls' finds 'Goals' by scattered letters, for which 'gl' is too short.
// 'alert goals' finds nothing, as no entry holds both words.
test.each([
  ['alert box', ['Alerts: Alert Box', 'Volume']],
  ['  BOX   alert ', ['Alerts: Alert Box', 'Volume']],
  ['tts', ['TTS: Voices', 'Sprachausgabe: Motor']],
  ['gls', ['Goals']],
  ['izley', ['İzleyiciler', 'Diğer izleyiciler']],
  ['視聴者', ['分析：視聴者', '視聴者']],
  ['gl', []],
  ['   ', []],
  ['alert goals', []],
])('"%s" finds, the best first, %j', (query, found) => {
  expect(scorePaletteEntries(ENTRIES, query).map(({ label }) => label)).toEqual(found);
});

test("every page is found in the streamer's language and in English, with a place to land for each setting", () => {
  addMessages('de', { Language: 'Sprache', 'App language': 'Sprache des Programms' });
  setLanguage('de');
  const index = buildPaletteIndex(navSections(true), true);
  // The index keeps its German texts, as they were translated while it was built. The language is
  // shared state, so it is set back before the checks.
  setLanguage('en');
  const find = (query: string) => scorePaletteEntries(index, query)[0];
  expect(find('sprache')).toMatchObject({ id: 'page:language', label: 'Sprache' });
  expect(find('app language')).toMatchObject({ tab: 'language', section: 'App language', path: 'Sprache' });
  // Asks for a place among the first 12 results, not for the top one.
  for (const words of ['tips', 'read tips', 'read donations'])
    expect(scorePaletteEntries(index, words), words).toContainEqual(
      expect.objectContaining({ tab: 'alertBox', section: 'Read tips and donations aloud' }),
    );
  expect(scorePaletteEntries(index, 'connect obs')).toContainEqual(
    expect.objectContaining({ tab: 'triggers', section: 'OBS' }),
  );
  for (const words of ['facebook', 'rumble', 'streamlabs', 'stream key', 'simulcast'])
    expect(find(words), words).toMatchObject({ tab: 'connections' });
  for (const words of ['go live', 'end stream', 'pre-stream check', 'how many viewers', 'checklist'])
    expect(find(words), words).toMatchObject({ tab: 'home' });
  for (const words of ['change title', 'stream title'])
    expect(find(words), words).toMatchObject({ tab: 'streamInfo', section: 'Title, category and tags' });
  expect(find('sign in')).toMatchObject({ tab: 'account' });
  expect(find('tests locked')).toMatchObject({ tab: 'obsSources', section: 'Tests locked' });
  expect(scorePaletteEntries(index, 'discord link')).toContainEqual(
    expect.objectContaining({ tab: 'sendaroBotCommands' }),
  );
  expect(find('second pc')).toMatchObject({ tab: 'triggers' });
  expect(find('text to speech')).toMatchObject({ tab: 'ttsEngine' });
  // Recent choices are looked up by id and the rows use it as their React key, so two entries with
  // one id would get mixed up.
  expect(new Set(index.map(({ id }) => id)).size).toBe(index.length);
});
