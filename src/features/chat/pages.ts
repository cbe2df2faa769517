/*
 * Describes two entries of the app's navigation as plain data: the OBS sources, which are a single
 * page, and the chat overlay, which is split into tabs that share one preview. Texts for people go
 * through `msg`, while `keywords` are bare English words. The pages themselves are reached through
 * `load` functions, so importing this list doesn't pull in their modules.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord, Preview, Tab } from '../../components/nav/record.ts';

/**
 * A page without tabs carries `keywords` and `load` itself; in the chat overlay they sit on the
 * tabs.
 */
const sourcesPage: PageRecord = {
  key: 'obsSources',
  icon: 'link',
  label: msg('OBS Sources'),
  keywords: 'obs browser sources docks link url address overlay copy profile',
  searchIcon: 'external',
  // A function and not a promise: the import starts when somebody calls it, not when this record
  // is built.
  load: () => import('./sources/ObsSourcesPage.tsx'),
  // The button above the page, which Home lacks during the first steps.
  alsoCalled: { 'Tests locked': msg('Tests locked') },
  tutorial: 'add-an-overlay-to-obs',
};

/**
 * The link is the address that the profile picker gives for Global, with no `profile` in it. Each
 * tab holds this same object, so a change to it at run time would show in all of them.
 */
const preview: Preview = {
  width: 'fit',
  link: '/?obs=1',
  shows: 'chat',
  profile: ['chat', 'profile'],
};
/**
 * The type keeps `preview` out of what a tab may pass, and the spread comes first, so the shared
 * preview wins in any case.
 */
const tab = (rest: Omit<Tab, 'preview'>): Tab => ({ ...rest, preview });

const chatPages: PageRecord = {
  key: 'overlay',
  icon: 'chat',
  label: msg('Chat Overlay'),
  tabs: [
    tab({
      key: 'appearance',
      icon: 'palette',
      label: msg('Look'),
      keywords: 'style theme colors bubble transparent background preset',
      // The key is `appearance`, although label and module say Look. Whoever searches the code for
      // this tab needs both names.
      load: () => import('./settings/LookTab.tsx'),
      sections: [msg('Chat style'), msg('Preview scene')],
    }),
    tab({
      key: 'layout',
      icon: 'layout',
      label: msg('Layout'),
      keywords: 'position size scale spacing avatar badges',
      load: () => import('./settings/LayoutTab.tsx'),
      sections: [msg('Structure'), msg('Left icon'), msg('Platform indicator')],
      settings: [
        msg('Chat overlay size'),
        msg('Username position'),
        msg('Max messages visible'),
        msg('Spacing between messages'),
        msg('Show Twitch badges in username'),
      ],
    }),
    tab({
      key: 'type',
      icon: 'type',
      label: msg('Type [font]'),
      keywords: 'font text size',
      load: () => import('./settings/TypeTab.tsx'),
      settings: [
        msg('Font family'),
        msg('Message font size'),
        msg('Username font size'),
        msg('Emoji size'),
        msg('Message character limit'),
      ],
    }),
    tab({
      key: 'animation',
      icon: 'motion',
      label: msg('Animation'),
      railLabel: msg('Animation [rail]'),
      keywords: 'motion fade entrance exit',
      // `railLabel` is a second text beside `label`. This tab and the censor tab have one, the
      // others do without.
      load: () => import('./settings/AnimationTab.tsx'),
      sections: [msg('Appear animation'), msg('Exit animation')],
      settings: [msg('Group consecutive messages'), msg('Animate new messages')],
    }),
    tab({
      key: 'events',
      icon: 'activity',
      label: msg('Events'),
      keywords: 'alerts follows subs gifts raids joins redeems platforms',
      load: () => import('./settings/events/EventsTab.tsx'),
      sections: [
        msg('Event types'),
        msg('Alerts'),
        msg('Hide redeems: Chat overlay'),
        msg('Mute users: Chat overlay'),
        msg('Viewer joins'),
        msg('Clear chat'),
      ],
    }),
    tab({
      key: 'keywords',
      icon: 'words',
      label: msg('Words'),
      keywords: 'highlight translation language',
      // Here `keywords` is both the tab's key and the name of the field with its words; label and
      // module say Words.
      load: () => import('./settings/WordsTab.tsx'),
      sections: [msg('Translation'), msg('Keywords')],
      settings: [msg('Translate chat in other languages')],
    }),
    tab({
      key: 'sounds',
      icon: 'sound',
      label: msg('Sounds'),
      keywords: 'chime beep volume audio',
      load: () => import('./settings/SoundsTab.tsx'),
      sections: [msg('Who hears them')],
      settings: [msg('First-time chatter'), msg('TikTok joins and likes')],
    }),
    tab({
      key: 'censor',
      icon: 'shield',
      searchIcon: 'shield',
      label: msg('Censor'),
      railLabel: msg('Censor [rail]'),
      keywords: 'swear profanity filter bad words',
      load: () => import('./settings/censor/CensorTab.tsx'),
      sections: [msg('Preset'), msg('Test it')],
      settings: [msg('Enable censor'), msg('Censor character'), msg('Affect chat overlay')],
    }),
  ],
  tutorial: 'show-chat-on-your-stream',
};

export default [sourcesPage, chatPages];
