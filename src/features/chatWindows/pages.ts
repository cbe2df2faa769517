/*
 * Builds two page records as the default export: one with six tabs for the chat windows, and one
 * without tabs for the dashboard. Each page comes in through a `load` function, so its module is
 * asked for only when something calls that function. The previews work the other way: their
 * samples are put together as soon as this module is evaluated. Four of the tabs share one loader
 * and one preview, and the last two bring their own.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../components/nav/record.ts';
import giftAlert from '../alerts/gifts/view.ts';
import { desktopChat, vrChat } from './view.ts';

/** One page for all of them. */
const vrChatPage = () => import('./settings/VrChatPage.tsx');
/**
 * The same object stands in four tabs, so a change here reaches all of them. The spread comes
 * last, so a `width` among the samples would win over 'fit'.
 */
const preview = { width: 'fit', ...withSamples(vrChat) } as const;

/**
 * `satisfies` checks the list against `PageRecord[]`, while the export keeps the type inferred
 * from the list itself.
 */
export default [
  {
    key: 'vrOverlay',
    icon: 'radio',
    label: msg('Chat Window'),
    tabs: [
      {
        key: 'vrWindow',
        icon: 'radio',
        label: msg('Window'),
        keywords: 'vr chat window see-through size outline click-through',
        load: vrChatPage,
        preview,
        settings: [msg('Window outline')],
      },
      {
        key: 'vrLayout',
        icon: 'layout',
        label: msg('Layout'),
        keywords: 'vr chat position side width scrollback font size',
        load: vrChatPage,
        preview,
        settings: [msg('Scrollback')],
      },
      {
        key: 'vrStyle',
        icon: 'palette',
        label: msg('Style'),
        keywords: 'vr chat color bubble shadow outline badge tint',
        load: vrChatPage,
        preview,
        sections: [msg('Easy to read')],
      },
      {
        key: 'vrFilters',
        icon: 'words',
        label: msg('Filters'),
        keywords: 'vr chat panels quick commands events platforms hide translation censor',
        load: vrChatPage,
        preview,
        sections: [msg('Event types'), msg('Translation')],
      },
      {
        key: 'vrAlerts',
        icon: 'gift',
        label: msg('Alerts'),
        keywords: 'vr gift sub tip cards window',
        load: () => import('./settings/AlertsTab.tsx'),
        preview: { width: 'fit', ...withSamples(giftAlert) },
      },
      {
        key: 'desktopChat',
        icon: 'chat',
        label: msg('Desktop'),
        keywords: 'chat window beside obs second screen',
        load: () => import('./settings/DesktopTab.tsx'),
        preview: { width: 'fit', ...withSamples(desktopChat) },
        sections: [msg('Desktop window')],
      },
    ],
  },
  {
    key: 'dashboard',
    icon: 'dashboard',
    label: msg('VR Dashboard'),
    keywords: 'vr window cards watchers modules test',
    load: () => import('./VrDashboardPanel.tsx'),
    sections: [msg('Cards')],
  },
] satisfies PageRecord[];
