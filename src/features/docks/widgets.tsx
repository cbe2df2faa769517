/*
 * Holds the table of dock widgets, each tying a key of the settings to its texts and to the
 * component that draws it. The key type comes from the settings, so TypeScript refuses an entry
 * that has no switch there.
 */
import type { ComponentType } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { msg } from '../../i18n/index.ts';
import type { DockLists } from './lists.ts';
import { ChatDock } from './panels/ChatDock.tsx';
import { ConnectionsDock } from './panels/ConnectionsDock.tsx';
import { EventsDock } from './panels/EventsDock.tsx';
import { JoinsDock } from './panels/JoinsDock.tsx';
import { NowPlayingDock } from './panels/NowPlayingDock.tsx';

interface Widget {
  key: keyof Settings['docks']['widgets'];
  /** Of its switch, and above it. */
  label: string;
  title: string;
  /**
   * All are typed to take the lists, but a component without props, such as JoinsDock, fits as
   * well.
   */
  Widget: ComponentType<{ lists: DockLists }>;
}

/**
 * The key is the name in the settings and need not match the component: 'alerts' is drawn by
 * EventsDock.
 */
export const WIDGETS: readonly Widget[] = [
  {
    key: 'connections',
    label: msg('Connections'),
    title: msg('Connections'),
    Widget: ConnectionsDock,
  },
  { key: 'chat', label: msg('Chat'), title: msg('Unified chat'), Widget: ChatDock },
  { key: 'alerts', label: msg('Alerts'), title: msg('Alerts'), Widget: EventsDock },
  { key: 'joins', label: msg('Joins'), title: msg('TikTok joins'), Widget: JoinsDock },
  { key: 'nowPlaying', label: msg('Now playing'), title: msg('Now playing'), Widget: NowPlayingDock },
];
