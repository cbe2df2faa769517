/*
 * Describes the actions section to the navigation as one entry with two tabs, along with the words
 * a search can find them by.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'triggers',
  icon: 'zap',
  label: msg('Actions'),
  tabs: [
    {
      key: 'triggers',
      icon: 'zap',
      label: msg('Library'),
      keywords:
        'trigger automation event raid scene obs connect websocket password second two pc lights hue discord webhook hotkey variables vrchat',
      // A function, so the page's module is fetched when this is called and not with the
      // navigation.
      load: () => import('./LibraryPage.tsx'),
      alsoCalled: { OBS: msg('Connect OBS: WebSocket password') },
    },
    {
      key: 'actionsHistory',
      icon: 'scroll',
      label: msg('History'),
      keywords: 'actions runs log failed step',
      searchIcon: 'zap',
      load: () => import('./HistoryPage.tsx'),
    },
  ],
} satisfies PageRecord;
