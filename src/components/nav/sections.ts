import { msg } from '#shared/msg.ts';
import type { IconKey } from './icons.ts';
import type { PageRecord, Tab } from './record.ts';

interface SectionLook {
  key: string;
  icon: IconKey;
  label: string;
  railLabel?: string;
  /** Stands at the foot of the rail. */
  dock?: 'bottom';
}
interface Row extends SectionLook {
  /** Neighbours may share a heading. */
  groups: readonly { label?: string; entries: readonly string[] }[];
}

/** The page list from top to bottom. All else about an entry stands in the `pages.ts` of its feature. */
const ROWS = [
  {
    key: 'home',
    icon: 'cast',
    label: msg('Stream'),
    railLabel: msg('Stream [rail]'),
    groups: [
      {
        entries: ['home', 'sendaroObs', 'sendaroProtection', 'sendaroSpeed', 'sendaroPhone', 'sendaroVideo'],
      },
    ],
  },
  {
    key: 'analytics',
    icon: 'chart',
    label: msg('Analytics'),
    railLabel: msg('Analytics [rail]'),
    groups: [{ entries: ['analytics', 'analyticsStreams', 'analyticsGrowth', 'analyticsViewers'] }],
  },
  {
    key: 'overlays',
    icon: 'layers',
    label: msg('Overlays'),
    railLabel: msg('Overlays [rail]'),
    groups: [
      { entries: ['obsSources'] },
      { label: msg('Chat'), entries: ['overlay', 'emoteWall'] },
      { label: msg('Alerts'), entries: ['alertBox', 'eventList', 'tiktokLikes'] },
      { label: msg('Goals and games'), entries: ['goals', 'timer', 'polls', 'wheel'] },
      { label: msg('Text'), entries: ['labels', 'carrousel'] },
    ],
  },
  {
    key: 'tools',
    icon: 'tools',
    label: msg('Tools'),
    railLabel: msg('Tools [rail]'),
    groups: [
      { label: msg('Chat'), entries: ['sendaroBot', 'tts', 'music'] },
      { label: msg('Windows'), entries: ['vrOverlay', 'dashboard'] },
      { label: msg('Automation'), entries: ['triggers', 'redeems', 'streamDeck'] },
      { label: msg('Broadcast'), entries: ['streamInfo', 'videoScheduler'] },
    ],
  },
  {
    key: 'app',
    icon: 'settings',
    label: msg('App'),
    dock: 'bottom',
    groups: [
      {
        entries: ['dataManager', 'language', 'streamerMode', 'about', 'whatsNew', 'bugReport', 'discord'],
      },
      {
        label: msg('Your Sendaro account'),
        entries: ['account', 'channelPage', 'team', 'emailNotifications'],
      },
    ],
  },
] as const satisfies readonly Row[];

/** A page that has no place in the list above doesn't compile. */
export type EntryKey = (typeof ROWS)[number]['groups'][number]['entries'][number];

/** A page, or in place of one an entry that does something. */
export type ModuleTab = Omit<Tab, 'load'> & Partial<Pick<Tab, 'load'>>;

/** One entry of the page list: a page, or a few that belong together. */
export interface NavItem extends ModuleTab {
  group?: string;
  tabs?: readonly ModuleTab[];
  action?(): void;
  external?: true;
}

export interface NavSection extends SectionLook {
  items: readonly NavItem[];
}

const files = import.meta.glob<PageRecord | PageRecord[]>('../../features/**/pages.ts', {
  eager: true,
  import: 'default',
});
const records = new Map(
  Object.values(files)
    .flat()
    .map(record => [record.key, record]),
);

function itemsOf({ label, entries }: Row['groups'][number]): NavItem[] {
  const found = entries.map(key => records.get(key as EntryKey));
  return found.flatMap(record => (record && record.isOffered !== false ? [{ ...record, group: label }] : []));
}

/** Every page of the main window. The rail, the search, the titles and the preview all read this table. */
export const SECTIONS: readonly NavSection[] = ROWS.map(({ groups, ...section }) => ({
  ...section,
  items: groups.flatMap(itemsOf),
}));
