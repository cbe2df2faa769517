/*
 * Turns the navigation and the list of tutorials into one flat index that the palette searches.
 * The texts start in English and each entry gets them in the current language too, so the index
 * has to be built again when the language changes. An entry leads to a tab, perhaps to a section
 * on it, or to a web address. Its id must be unique, as remembered choices are looked up by it.
 */
import { AI_FEATURE_PATTERN } from '../../experimental.ts';
import { englishOf, msg, t } from '../../i18n/index.ts';
import { sitePageUrl } from '../../services/siteApi.ts';
import { withName } from '../controls/index.ts';
import { type IconKey, type NavSection, placeOf, TUTORIALS, tabsOf } from '../nav/index.ts';
import { connectEntries } from './connect.ts';

export type PaletteKind = 'page' | 'action' | 'section' | 'setting' | 'guide';

/**
 * Typed by kind, so a new kind doesn't compile until it has a word here and a bonus in the
 * scoring.
 */
export const KIND_WORDS: Record<PaletteKind, string> = {
  page: msg('Page'),
  action: msg('Action'),
  section: msg('Section'),
  setting: msg('Setting'),
  guide: msg('Tutorial'),
};

export interface PaletteEntry {
  id: string;
  kind: PaletteKind;
  icon: IconKey;
  /** In the streamer's language, and in English, which finds it too. */
  label: string;
  labelEn: string;
  /** Where it lives. */
  path: string;
  pathEn: string;
  keywords: string;
  /** The page to open, and the English label of what to land on there. */
  tab?: string;
  section?: string;
  /** What opens in the browser instead. */
  href?: string;
}

interface Row extends Pick<PaletteEntry, 'id' | 'kind' | 'icon' | 'tab' | 'section' | 'href'> {
  labels: readonly string[];
  paths: readonly string[];
  keywords?: string;
}

function entry({ labels, paths, keywords = '', ...rest }: Row): PaletteEntry {
  // Two labels at most reach the shown name, while the English one joins whatever is there: 'TTS'
  // and 'Voices' give 'TTS: Voices'.
  const [first = '', second = ''] = labels.map(label => t(label));
  return {
    ...rest,
    label: withName(first, second),
    labelEn: labels.map(englishOf).join(': '),
    path: paths.map(path => t(path)).join(' · '),
    pathEn: paths.map(englishOf).join(' · '),
    keywords: keywords.toLowerCase(),
  };
}

/** All that can be jumped to: pages, what does something, what stands on the pages, and tutorials. */
export function buildPaletteIndex(sections: readonly NavSection[], sourceRun: boolean): PaletteEntry[] {
  const items = sections.flatMap(section => section.items.map(item => ({ section, item })));
  /** The name that a page shares with its neighbours. */
  const moduleOf = (tab: string) => {
    // A list, so that spreading it adds nothing for an item without tabs.
    const item = placeOf(tab)?.item;
    return item?.tabs ? [item.label] : [];
  };

  const pages = items
    .filter(({ item }) => !item.action)
    .flatMap(({ item }) =>
      tabsOf(item).map(tab =>
        entry({
          id: `page:${tab.key}`,
          kind: 'page',
          icon: tab.searchIcon ?? item.icon,
          labels: [...moduleOf(tab.key), tab.label],
          paths: item.tabs ? [item.label] : [msg('Page')],
          keywords: [tab.keywords, ...moduleOf(tab.key)].filter(Boolean).join(' '),
          tab: tab.key,
        }),
      ),
    );

  const actions = items
    .filter(({ item }) => item.action)
    .map(({ section, item: { key, icon, label, keywords } }) =>
      entry({
        id: `action:${key}`,
        kind: 'action',
        icon,
        labels: [label],
        paths: [section.label],
        keywords,
        tab: key,
      }),
    );

  const guides = Object.entries(TUTORIALS).map(([page, title]) => {
    // The tutorial may be named by the item or by one of its tabs. The first item that fits lends
    // its icon and label; without one they fall back to 'info' and 'Tutorial'.
    const shown = items.find(({ item }) => [item, ...tabsOf(item)].some(({ tutorial }) => tutorial === page));
    return entry({
      id: `guide:${page}`,
      kind: 'guide',
      icon: shown?.item.icon ?? 'info',
      labels: [title],
      paths: [shown?.item.label ?? msg('Tutorial')],
      href: sitePageUrl(`/tutorials/${page}`),
    });
  });

  const inPages = items.flatMap(({ item }) =>
    tabsOf(item).flatMap(tab => {
      // The label is the landing place as well, and the id holds both tab and label, so two tabs
      // may have the same heading.
      const row = (kind: PaletteKind) => (label: string) =>
        entry({
          id: `deep:${tab.key}:${label}`,
          kind,
          icon: tab.searchIcon ?? item.icon,
          labels: [label],
          paths: [...moduleOf(tab.key), tab.label],
          keywords: moduleOf(tab.key).join(''),
          tab: tab.key,
          section: label,
        });
      // `alsoCalled` goes from a section to another name for it: the entry takes its label and id
      // from that name, then `section` is overwritten to land on the real one.
      const { sections: headings = [], settings = [], alsoCalled = {} } = tab;
      return [
        ...headings.map(row('section')),
        ...settings.map(row('setting')),
        ...Object.entries(alsoCalled).map(([section, label]) => ({ ...row('setting')(label), section })),
      ];
    }),
  );
  // The pattern is tested on the English label, so the outcome doesn't depend on the language.
  // Sorting by score is stable, so at equal scores this order decides.
  return [...pages, ...connectEntries(), ...actions, ...inPages, ...guides].filter(
    ({ labelEn }) => sourceRun || !AI_FEATURE_PATTERN.test(labelEn),
  );
}
