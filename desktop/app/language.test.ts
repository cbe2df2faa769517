/*
 * Checks which language the app and the overlays speak, how often the system is asked for its
 * languages, and when the Mac menu is built again. The language tests feed createI18n made-up
 * system languages and settings but use the real catalogs. The menu test changes a language
 * variable and calls the store's listener by hand, as a save would.
 */
import { expect, it, vi } from 'vitest';
import { buildTemplate, installMenu } from './appMenu.ts';
import { createI18n } from './i18n.ts';

const speaking = (languages: string[], settings: object | null = {}) =>
  createI18n({ shell: { app: { languages: () => languages } }, settings: () => settings });

it("speaks the streamer's language, and the overlays' own one", () => {
  // A regional variant gets the nearest catalog, and a language without one, such as nl, gets
  // English.
  const computers: [string[], string][] = [
    [['es-MX', 'en-US'], 'es'],
    [['pt-PT'], 'pt-BR'],
    [['zh-HK'], 'zh-TW'],
    [['nl'], 'en'],
  ];
  for (const [languages, code] of computers) expect(speaking(languages).lang()).toBe(code);

  const choices: [settings: object, app: string, overlay: string][] = [
    [{ language: 'de' }, 'de', 'de'],
    [{ language: 'xx' }, 'en', 'en'],
    [{ language: 'de', overlayLanguage: 'fr' }, 'de', 'fr'],
    [{ language: 'de', overlayLanguage: 'app' }, 'de', 'de'],
    [{ language: 'de', overlayLanguage: 'xx' }, 'de', 'de'],
  ];
  for (const [settings, app, overlay] of choices) {
    // The system speaks Japanese in each row, yet xx gives en: a choice that can't be matched
    // doesn't fall back to the system. An unmatched overlay language follows the app's instead.
    const i18n = speaking(['ja'], settings);
    expect([i18n.appLanguage(), i18n.overlayLanguage()]).toEqual([app, overlay]);
  }
});

it('asks the system for its languages once for each choice of the streamer, not for each text', () => {
  // The same object is changed below, since the settings are read again for each text and compared
  // by their language value.
  const settings = { language: 'auto' };
  const languages = vi.fn(() => ['de']);
  const { t, lang } = createI18n({ shell: { app: { languages } }, settings: () => settings });
  for (let texts = 0; texts < 3; texts++) expect(t('Close')).toBe('Schließen');
  expect(languages).toHaveBeenCalledTimes(1);
  settings.language = 'fr';
  expect(lang()).toBe('fr');
  // Only the latest choice is remembered. Going to fr dropped the answer for auto, so coming back
  // asks the system again and finds ja.
  languages.mockReturnValue(['ja']);
  settings.language = 'auto';
  expect(lang()).toBe('ja');
});

it('rebuilds the Mac menu only for another language', () => {
  const onPersist: (() => void)[] = [];
  let language = 'en';
  const setMenu = vi.fn();
  const deps = {
    openPage: vi.fn(),
    devTools: false,
    store: { onPersist: (listener: () => void) => void onPersist.push(listener) },
    language: () => language,
  };
  expect(installMenu({ ...deps, mac: null })).toBe(false);
  expect(installMenu({ ...deps, mac: { setMenu } })).toBe(true);
  // A save that leaves the language as it was must not build the menu a second time.
  onPersist[0]?.();
  expect(setMenu).toHaveBeenCalledTimes(1);
  language = 'de';
  onPersist[0]?.();
  expect(setMenu).toHaveBeenCalledTimes(2);

  const menus = buildTemplate('en');
  expect(menus.map(({ label }) => label)).toEqual(['Sendaro', 'Edit', 'View', 'Window']);
  // Entries without a label add nothing to the list.
  const labels = menus.flatMap(({ items }) => items.flatMap(item => ('label' in item ? item.label : [])));
  expect(labels).toContain('About Sendaro');
  expect(labels).toContain('Zoom');
  expect(labels).not.toContain('Developer Tools');
});
