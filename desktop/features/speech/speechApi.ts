/*
 * Answers the Speaker.bot-style requests that a tool sends as JSON over a socket, and broadcasts
 * an event when a clip starts or ends. A frame goes through handleMessage to answer, which looks
 * the request up in one of two tables: one open to every socket, one that needs a sign-in while a
 * password is set. Handlers throw to refuse, and handleMessage turns that into an error reply with
 * the request's id. Settings are read anew for each request, so a change counts without a restart.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { type Members, membersOf, toNumber, toText } from '#shared/settings/rules.ts';
import type { SpeechMoment } from '../../hub/index.ts';
import { orElse } from '../../lib/guard.ts';
import { sameSecret } from '../../lib/sameSecret.ts';
import type { Store } from '../../store/index.ts';
import { getDefault, type NativeTts, resolve } from './alias.ts';
import type { AppVoices } from './appVoices.ts';
import type { SpeechQueue } from './queue.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  native: AppVoices;
  queue: Pick<SpeechQueue, 'skip' | 'stop'>;
  broadcast: Broadcast;
}

/**
 * Keyed by SpeechMoment, so notePlayed can look up the public name directly; GetEvents lists the
 * same names.
 */
const EVENTS = { tts_speech_start: 'Speaker.Started', tts_speech_end: 'Speaker.Completed' } as const;

/** The speech settings with this voice alone, so that no viewer's own speaks in its place. */
export const onlyVoice = (nativeTts: NativeTts, alias: VoiceAlias): NativeTts => ({
  ...nativeTts,
  aliases: [alias],
  defaultAliasId: alias.id,
  userVoices: {},
});

/** Lets tools that know Speaker.bot's requests speak through the app, over its own socket. */
export function createSpeechApi({ store, native, queue, broadcast }: Deps) {
  // Held weakly: a socket that is gone drops out by itself, with no clean-up on close.
  const signedIn = new WeakSet<object>();
  const speech = () => store.settings.nativeTts;
  const password = () => toText(speech().wsApi.password);

  function listVoices() {
    const voices = speech().aliases.map(({ id, name = '', engine, voice = '' }) => ({
      id,
      alias: name,
      name,
      engine,
      voice,
    }));
    // The same list goes under both keys, whichever of the three list requests was sent.
    return { aliases: voices, voices };
  }

  function speak(asked: Members) {
    // A message of spaces still wins over text, and the next line then refuses it.
    const text = toText(asked.message) || toText(asked.text);
    if (!text.trim()) throw new Error('empty message');
    const wanted = toText(asked.voice);
    // The default voice is taken only when none was asked for; a name that resolves to nothing is
    // an error.
    const alias = wanted ? resolve(speech().aliases, wanted) : getDefault(speech());
    if (!alias) throw new Error('no voice resolved');
    // A copy, so that the changes below hold for this one clip and don't reach the saved alias.
    const voice = { ...alias };
    for (const name of ['rate', 'pitch', 'volume'] as const) {
      // Null and missing keep the alias's own value, while 0 counts as given: { rate: 0 } sets the
      // rate to 0.
      if ((asked[name] ?? null) !== null) voice[name] = toNumber(asked[name]);
    }
    const request = { text, user: toText(asked.user) || 'WSApi', platform: 'wsapi', readUsername: false };
    const spoken = native.speak(request, onlyVoice(speech(), voice));
    if (!spoken.ok) throw new Error(spoken.reason);
    return { speechId: spoken.id };
  }

  const open = new Map<string, (asked: Members, socket: object) => unknown>([
    [
      'Authenticate',
      (asked, socket) => {
        if (!password()) return;
        if (!sameSecret(toText(asked.password), password())) throw new Error('invalid password');
        signedIn.add(socket);
      },
    ],
    // Every tool hears every event: there is nothing to remember.
    ['Subscribe', () => {}],
    ['UnSubscribe', () => {}],
  ]);
  const guarded = new Map<string, (asked: Members) => unknown>([
    ['GetAliases', listVoices],
    ['GetVoiceAliases', listVoices],
    ['GetVoices', listVoices],
    ['GetEvents', () => ({ events: Object.values(EVENTS) })],
    ['Speak', speak],
    ['Stop', queue.stop],
    ['Skip', queue.skip],
  ]);

  function answer(asked: Members, socket: object) {
    const request = toText(asked.request);
    // Looked up before the sign-in check, or a socket could never reach Authenticate.
    const free = open.get(request);
    if (free) return free(asked, socket);
    if (password() && !signedIn.has(socket)) throw new Error('not authenticated');
    // The lookup can't miss: handleMessage lets through only names that are in one of the two
    // tables.
    return guarded.get(request)!(asked);
  }

  return {
    notePlayed(moment: SpeechMoment, { id, text, user, alias }: TtsQueueItem) {
      if (!speech().wsApi.enabled) return;
      broadcast(EVENTS[moment], { speechId: id, message: text, user, voice: alias });
    },
    /** Null for a frame that is none of these requests, as those of the app's own pages. */
    async handleMessage(socket: object, frame: string): Promise<object | null> {
      const asked = membersOf(orElse(null, () => JSON.parse(frame)));
      const request = toText(asked.request);
      if (!speech().wsApi.enabled || !(open.has(request) || guarded.has(request))) return null;
      const id = asked.id || `srv-${Date.now()}-${Math.random().toString(36).slice(2, 6)}`;
      try {
        return { id, status: 'ok', ...membersOf(answer(asked, socket)) };
      } catch (error) {
        return { id, status: 'error', error: (error as Error).message || 'error' };
      }
    },
  };
}
