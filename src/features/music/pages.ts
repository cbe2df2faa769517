/*
 * Describes the music page to the app's navigation: its name and icon, its tabs, the words to
 * search them by, and how to load each one. The tabs hold data and loader functions and no
 * components, so this record can be read without loading the page itself. The first five tabs
 * share one preview object built from the now-playing view, while the last has none. Texts are
 * marked with msg here and not yet translated.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, type Preview, withSamples } from '../../components/nav/record.ts';
import nowPlaying from './view.ts';

/**
 * The samples are spread in last, so a field of the same name in them would win over the ones
 * written here.
 */
const preview: Preview = {
  width: 480,
  height: 390,
  profile: ['music', 'musicProfile'],
  ...withSamples(nowPlaying),
};

/**
 * Checked with satisfies and not given a type, so a wrong field is an error while the exact keys
 * and values stay known to whoever imports it.
 */
export default {
  key: 'music',
  icon: 'music',
  label: msg('Music'),
  tutorial: 'take-song-requests-from-chat',
  tabs: [
    {
      key: 'musicSetup',
      icon: 'settings',
      label: msg('Setup'),
      railLabel: msg('Setup [rail]'),
      keywords: 'spotify connect song requests switch channel points sr',
      // The import sits inside a function, so the tab's code is fetched when load is called and
      // not when this record is read. The bundler can then split it off, which a static import at
      // the top would undo.
      load: () => import('./setup/SetupTab.tsx'),
      preview,
      sections: [msg('Where requests come from'), msg('Which chats can ask')],
      settings: [msg('Let viewers ask for songs')],
    },
    {
      key: 'musicRequests',
      icon: 'chat',
      label: msg('Requests'),
      keywords: 'song !play !skip !revoke limit cooldown refund reward block genre artist explicit last.fm',
      load: () => import('./requests/RequestsTab.tsx'),
      preview,
      sections: [
        msg('Commands'),
        msg('Who can ask'),
        msg('Limits'),
        msg('Refunds [points]'),
        msg('Block-list'),
      ],
      settings: [msg('Allow explicit songs')],
    },
    {
      key: 'musicOverlay',
      icon: 'palette',
      label: msg('Overlay'),
      keywords: 'now playing song card album art capsule color position',
      load: () => import('./overlay/OverlayTab.tsx'),
      preview,
      sections: [msg('Position & size'), msg('Content'), msg('Queue stack'), msg('Pause behavior')],
    },
    {
      key: 'musicBot',
      icon: 'bot',
      label: msg('Bot Replies'),
      railLabel: msg('Replies'),
      keywords: 'song request chat answer message template',
      load: () => import('./replies/RepliesTab.tsx'),
      preview,
      settings: [msg('Reply in chat')],
    },
    {
      key: 'musicDeck',
      icon: 'gamepad',
      label: msg('Stream Deck'),
      railLabel: msg('Deck'),
      keywords: 'song requests toggle url remote control',
      load: () => import('./deck/DeckTab.tsx'),
      preview,
    },
    {
      key: 'musicDebug',
      icon: 'activity',
      label: msg('Test & log'),
      railLabel: msg('Test [rail]'),
      keywords: 'song request why refused simulate inspector spotify search',
      // This log tab goes without a preview, unlike the tabs above.
      load: () => import('./log/TestTab.tsx'),
      sections: [msg('Current state'), msg('Song inspector'), msg('Event log')],
    },
  ],
} satisfies PageRecord;
