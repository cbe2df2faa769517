/*
 * Describes the TTS section of the app as data: its tabs, their names and icons, the words that
 * search finds them by and how each page is loaded. Each tab passes through one helper, which adds
 * what they have in common. The pages themselves are imported only inside functions, so reading
 * this record doesn't load them.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord, Tab } from '../../components/nav/record.ts';

/**
 * Puts the shared search words before a tab's own: 'pill overlay' becomes 'read aloud text to
 * speech voice pill overlay'. `searchIcon` is left out of the argument type because it is set here
 * for all of them.
 */
const tab = ({ keywords, ...rest }: Omit<Tab, 'searchIcon'>): Tab => ({
  ...rest,
  searchIcon: 'mic',
  keywords: `read aloud text to speech voice ${keywords}`,
});

/**
 * `satisfies` checks the record against `PageRecord` without widening its type, so literal keys
 * stay exact for whoever imports it.
 */
export default {
  key: 'tts',
  icon: 'mic',
  label: msg('TTS'),
  tutorial: 'read-chat-out-loud',
  tabs: [
    tab({
      key: 'ttsEngine',
      icon: 'sound',
      label: msg('Engine'),
      keywords: 'microsoft elevenlabs azure monster speaker.bot output',
      load: () => import('./engine/EnginePage.tsx'),
      sections: [
        msg('Voice service'),
        msg('Output'),
        msg('Default voices'),
        msg('Save TTS audio to disk'),
        msg('More voice services'),
      ],
      settings: [msg('Audio output device'), msg('Master volume'), msg('Highlight voice')],
    }),
    tab({
      key: 'ttsVoices',
      icon: 'mic',
      label: msg('Voices'),
      keywords: 'alias queue skip stop',
      // The key of this tab is also used by `openTab('ttsVoices')` in the card of voice services,
      // so the two have to change together.
      load: () => import('./voices/VoicesPage.tsx'),
      sections: [msg('Live queue'), msg('Voice aliases'), msg('Per-user voices')],
    }),
    tab({
      key: 'ttsAudience',
      icon: 'community',
      label: msg('Who gets read'),
      railLabel: msg('Who'),
      keywords: 'followers subs mute block links',
      load: () => import('./audience/AudiencePage.tsx'),
      sections: [msg('Which chats get read'), msg('How much to clean up messages')],
      settings: [
        msg('Muted for this stream'),
        msg('Blocked words and people'),
        msg('Say words differently'),
        msg('Slow down chatty people'),
      ],
    }),
    tab({
      key: 'ttsBehavior',
      icon: 'scroll',
      label: msg('Behavior'),
      railLabel: msg('Behavior [rail]'),
      keywords: 'queue commands !skip !voice',
      load: () => import('./BehaviorPage.tsx'),
      sections: [msg('How much waits to be read'), msg('Built-in chat commands')],
    }),
    tab({
      key: 'ttsExternal',
      icon: 'gamepad',
      label: msg('Stream Deck & API'),
      railLabel: msg('Deck'),
      keywords: 'remote control websocket',
      load: () => import('./RemotePage.tsx'),
      sections: [msg('Speaker.bot-compatible API')],
    }),
    tab({
      key: 'ttsPill',
      icon: 'palette',
      label: msg('Look'),
      keywords: 'pill overlay',
      load: () => import('./PillPage.tsx'),
      preview: { width: 'fit', link: '/?obs=tts', shows: 'speech' },
      settings: [msg('Show the pill on stream')],
    }),
  ],
} satisfies PageRecord;
