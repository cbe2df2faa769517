/*
 * Turns text into speech clips through the TTS Monster service and tells the app's pages about
 * each one. `generate` asks for a clip and answers its address; `play` hands that pending work to
 * the prefetch under a local `src` and broadcasts the `src` without waiting. `speak` and
 * `speakMultiVoice` both go through `play`, so a missing key or a refused request doesn't throw at
 * their callers but rejects the promise that the prefetch holds. Host, key and voice come with
 * each call; nothing of them is kept here.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { MonsterVoice, SpeechClip } from '#shared/contract/speech.ts';
import { cut, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { loadOutside } from '../../lib/outside.ts';
import type { Settings } from '../../store/index.ts';
import { createPrefetch, newClipId } from '../prefetch.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { parseMultiVoice, type Segment } from './multiVoice.ts';

type Saved = Settings['ttsmonster'];
type Access = Pick<Saved, 'host' | 'apiKey'>;
type Voice = Access & Pick<Saved, 'voiceId' | 'filterUsernames'>;
type About = Partial<SpeechClip>;

const TIMEOUT_MS = 20_000;
const DOWNLOAD_MS = 10_000;
const MAX_TEXT = 200;

interface Deps {
  broadcast: Broadcast;
  addresses: Pick<ServiceAddresses, 'ttsMonster'>;
}

const readVoice = (voice: unknown, type: string): MonsterVoice => {
  // Takes the first of the names that holds any text, so an empty `voice_id` falls through to
  // `id`.
  const first = (...names: string[]) => names.map(name => toText(own(voice, name))).find(Boolean);
  // A link in the app's own pages: a plain one could be a control of the app.
  const sample = first('sample', 'sampleUrl', 'preview');
  return {
    voice_id: first('voice_id', 'id') ?? '',
    name: first('name', 'title') ?? '(unnamed)',
    sample: sample?.startsWith('https://') ? sample : null,
    type: first('type') ?? type,
    language: first('language', 'lang') ?? null,
  };
};

/** A paid service with the streamer's own key, which never leaves the main process. */
export function createTtsMonster({ broadcast, addresses }: Deps) {
  const prefetch = createPrefetch('ttsmonster');

  // The streamer's own host wins over the usual address. Slashes at its end go, since `ask` puts
  // its own one before `generate` or `voices`.
  const baseOf = ({ host }: Pick<Access, 'host'>) => (host || addresses.ttsMonster).replace(/\/+$/, '');

  async function ask(what: 'generate' | 'voices', { host, apiKey }: Access, json: object): Promise<unknown> {
    const failed = (why: string) => new Error(`TTS Monster ${what} failed: ${why}`);
    const address = `${baseOf({ host })}/${what}`;
    const headers = { Authorization: apiKey };
    const answer = await loadOutside(address, { method: 'POST', headers, json, timeoutMs: TIMEOUT_MS }).catch(
      error => {
        throw failed(error.message);
      },
    );
    // Parsed before the status is looked at, because a refusal may explain itself in JSON too. A
    // good answer that isn't JSON comes back as null and is no error yet.
    const body = orElse(null, () => JSON.parse(String(answer.body)));
    if (answer.ok) return body;
    const said = toText(own(body, 'error')) || toText(own(body, 'message'));
    // With no sentence from the service the status has to do; `trim` drops the blank that an empty
    // status text would leave.
    throw failed(said || `${answer.status} ${answer.statusText}`.trim());
  }

  function checkKey({ apiKey }: Access) {
    if (!apiKey) throw new Error('TTS Monster API key not configured');
  }

  /** Answers where the clip lies. */
  async function generate(text: string, voice: Voice) {
    checkKey(voice);
    if (!voice.voiceId) throw new Error('TTS Monster voice not selected');
    const trimmed = text.trim();
    // The ellipsis counts towards the limit: 200 characters pass whole, 201 become 199 and the
    // `…`.
    const message = trimmed.length > MAX_TEXT ? `${cut(trimmed, MAX_TEXT - 1)}…` : trimmed;
    // Blanks alone get past the check in `speak` and end here, before a request is made.
    if (!message) throw new Error('empty message');
    const answer = await ask('generate', voice, {
      voice_id: voice.voiceId,
      message,
      filter_usernames: voice.filterUsernames,
    });
    const url = ['url', 'audio_url', 'audioUrl'].map(name => toText(own(answer, name))).find(Boolean);
    if (url) return url;
    throw new Error(`TTS Monster: missing audio url in response (${cut(JSON.stringify(answer), 200)})`);
  }

  /** The page is told at once, and asks while the sound is still on its way. Answers which clip it is. */
  function play(id: string, text: string, voice: Voice, about?: About) {
    const src = `/api/tts/ttsmonster?id=${encodeURIComponent(id)}`;
    // Added before the broadcast, because a page may ask for `src` as soon as it hears of it. The
    // download is given no Authorization header: the key goes only to the service's own address.
    prefetch.add(
      src,
      generate(text, voice).then(url => loadOutside(url, { timeoutMs: DOWNLOAD_MS, namedBy: baseOf(voice) })),
    );
    // `about` comes last, so a field that it shares with the others wins.
    broadcast('ttsAudio', { engine: 'ttsmonster', id, src, text, ...about });
    return { id, src };
  }

  return {
    generate,
    async listVoices(access: Access) {
      checkKey(access);
      const answer = await ask('voices', access, {});
      // A voice without an id is left out, since `generate` would refuse it.
      return [
        ...itemsOf(own(answer, 'voices')).map(voice => readVoice(voice, 'standard')),
        ...itemsOf(own(answer, 'customVoices')).map(voice => readVoice(voice, 'custom')),
      ].filter(voice => voice.voice_id);
    },
    speak: (text: string, voice: Voice, about?: About) =>
      text ? play(newClipId('ttsm'), text, voice, about) : undefined,
    parseMultiVoice,
    /** One sound for each, played one after the other. */
    speakMultiVoice(segments: readonly Segment[], access: Omit<Voice, 'voiceId'>, line?: About) {
      const groupId = newClipId('ttsm');
      // Numbered before the filter, so each segment keeps its place: if the second of three has no
      // text, 0 and 2 are played and `segmentCount` is still 3.
      const spoken = [...segments.entries()].filter(([, { text, voiceId }]) => text && voiceId);
      // All requests start at once here; the order is carried by `groupId` and `segmentIndex`
      // alone.
      const played = spoken.map(([segmentIndex, { text, voiceId, voiceName }]) => {
        const about = { ...line, groupId, segmentIndex, segmentCount: segments.length, voiceId, voiceName };
        return play(`${groupId}_${segmentIndex}`, text, { ...access, voiceId }, about);
      });
      // Undefined when no segment could be spoken.
      return played[0] && { id: groupId, src: played[0].src, sounds: played.map(({ id }) => id) };
    },
    prefetched: prefetch.prefetched,
  };
}
export type TtsMonsterConnector = ReturnType<typeof createTtsMonster>;
