/*
 * Adapts three outside speech engines to one `speak` call. TTS Monster and Talkmodachi give a clip
 * for pages to play, while Speaker.bot gives a speaker that sends the text when its turn comes.
 * Settings are read from the store at each call, and a refusal comes back as `ok: false` with an
 * error for the log.
 */
import type { SpeechClip } from '#shared/contract/speech.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { CharacterVoice } from '#shared/settings/speechServices.ts';
import type { Settings, Store } from '../../../store/index.ts';
import type { HandedOver, OutsideEngine } from './speak.ts';

const SWITCHED_OFF = msg(
  'Speaker.bot is picked for TTS but switched off in Sendaro, so chat is not being read.',
);
const NOT_YET = msg('Speaker.bot is not connected yet, so chat is not being read.');

type Segment = CharacterVoice & { text: string };
/** None for a text that has nothing to say. */
type Clip = HandedOver['clip'];

/**
 * Without a clip the answer is a refusal, so `createOutsideSpeech` returns before it queues
 * anything.
 */
const playing = (clip: Clip, alias: string): HandedOver =>
  clip ? { ok: true, alias, clip } : { ok: false, error: 'empty' };

/** What pages are told of a clip. */
type About = Pick<SpeechClip, 'isAhead'>;

export interface Monster {
  speak(text: string, settings: Settings['ttsmonster'], about: About): Clip;
  /** "Rex: hello Nova: yes" by its voices; what stands before the first name is the default voice's. */
  parseMultiVoice(text: string, voices: readonly CharacterVoice[], usual: CharacterVoice): Segment[];
  speakMultiVoice(segments: readonly Segment[], settings: Settings['ttsmonster'], about: About): Clip;
}

export const monsterVoices = (store: Pick<Store, 'settings'>, monster: Monster): OutsideEngine => ({
  speak(text, voice, isAhead) {
    const settings = store.settings.ttsmonster;
    const { apiKey, voiceId: ownVoice, voiceName, multiVoiceEnabled, multiVoiceVoices } = settings;
    const voiceId = voice || ownVoice;
    // Tested before the service is called, so nothing is asked of it without a key or a voice.
    if (!apiKey || !voiceId) return { ok: false, error: 'ttsmonster not configured' };
    if (multiVoiceEnabled && multiVoiceVoices.length > 0) {
      const segments = monster.parseMultiVoice(text, multiVoiceVoices, { voiceId, voiceName });
      // One entry per segment, in their order: "Luna" and an unnamed "r" give "Luna,r", and a
      // voice with two segments stands there twice.
      const alias = segments.map(segment => segment.voiceName || segment.voiceId).join(',');
      return playing(monster.speakMultiVoice(segments, settings, { isAhead }), alias);
    }
    // The voice goes into a copy, so one given for this text never changes the saved settings.
    return playing(monster.speak(text, { ...settings, voiceId }, { isAhead }), voice || voiceName || voiceId);
  },
});

export interface Talkmodachi {
  speak(text: string, settings: Settings['talkmodachi'], about: About): Clip;
}

export const talkmodachiVoice = (
  store: Pick<Store, 'settings'>,
  talkmodachi: Talkmodachi,
): OutsideEngine => ({
  // A voice given with the call is ignored here; the settings alone go along.
  speak: (text, _, isAhead) =>
    playing(talkmodachi.speak(text, store.settings.talkmodachi, { isAhead }), 'talkmodachi'),
});

export interface SpeakerBot {
  isConnected(): boolean;
  /** A sentence for the streamer; null while all is well. */
  failureReason(): string | null;
  getVoices(): { alias: string; name: string }[];
  speak(text: string, options: { voice?: string }): boolean;
  silence(): void;
}

export const speakerBotVoices = (
  store: Pick<Store, 'settings'>,
  speakerBot: SpeakerBot,
  t: Translate,
): OutsideEngine => ({
  speak(text, voice) {
    const { enabled, voice: chosen } = store.settings.speakerBot;
    if (!enabled || !speakerBot.isConnected()) {
      // Being switched off comes first, since a connection problem means nothing then. `NOT_YET`
      // fills in while no reason is known.
      const down = enabled ? speakerBot.failureReason() || t(NOT_YET) : t(SWITCHED_OFF);
      return { ok: false, error: 'speakerbot not connected', down };
    }
    const [first] = speakerBot.getVoices();
    // The given voice, then the chosen one, then the first that Speaker.bot lists. If all are
    // empty, the request names no voice.
    const alias = voice || chosen || first?.alias || first?.name || '';
    const speak = () => speakerBot.speak(text, alias ? { voice: alias } : {});
    // `ok` means only that it may be queued: if `speak` returns false later, the turn ends as not
    // sent. `silence` is passed without its object, so it can't rely on `this`.
    return { ok: true, alias, speaker: { speak, stop: speakerBot.silence } };
  },
});
