/*
 * Gives the keys for reading chat aloud and for songs their looks. Each is drawn from at most one
 * value of the state, and missing state never makes a key unavailable: a switch then reads as off,
 * a queue as empty.
 */
import { msg } from '#shared/msg.ts';
import type { DeckKeys } from '../keySpec.ts';
import { saying, switched, unavailable } from '../readings.ts';

/** Chat read aloud, and the songs that viewers ask for. */
export const SPEECH_AND_MUSIC_KEYS = {
  ttsskip: {
    group: 'tts',
    name: msg('Skip TTS'),
    icon: 'SkipForward',
    tip: msg('Stops the message being read and goes to the next one.'),
    look({ state, t }) {
      const count = state.tts?.queue ?? 0;
      // With an empty queue this is `false`, and spreading it adds no status.
      const waiting = count > 0 && saying('idle', t('{count} waiting', { count }));
      return { icon: 'SkipForward', label: t('Skip TTS'), ...waiting };
    },
  },
  ttsstop: {
    group: 'tts',
    name: msg('Stop all TTS'),
    icon: 'VolumeX',
    tip: msg('Stops reading and drops every message waiting.'),
    look: ({ t }) => ({ icon: 'VolumeX', label: t('Stop all TTS') }),
  },
  ttstoggle: {
    group: 'tts',
    name: msg('TTS on/off'),
    icon: 'Speech',
    tip: msg('Turns reading chat aloud on or off.'),
    // `switched` treats undefined like false, so the key shows "Off" until the state is known.
    look: ({ state, t }) => ({ icon: 'Speech', label: t('TTS'), ...switched(state.tts?.on, t) }),
  },
  songreq: {
    group: 'music',
    name: msg('Song requests'),
    icon: 'ListMusic',
    tip: msg('Opens or closes song requests from chat.'),
    look: ({ state, t }) => ({
      icon: 'ListMusic',
      label: t('Requests'),
      ...switched(state.music?.requests, t, t('Open [state]'), t('Closed [state]')),
    }),
  },
  songskip: {
    group: 'music',
    name: msg('Skip song'),
    icon: 'Music',
    tip: msg('Skips the song playing now.'),
    // An explicit false dims the key. With no music state it looks ready to press.
    look: ({ state, t }) =>
      state.music?.playing === false
        ? unavailable('Music', t('Skip song'), t('No song'))
        : { icon: 'Music', label: t('Skip song') },
  },
} satisfies DeckKeys;
