import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { TtsQueueItem, TtsRequest } from '#shared/contract/speech.ts';
import { rolesOf } from '#shared/roles.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { clamp, cut, own, toNumber, toText } from '#shared/settings/rules.ts';
import { inTime } from '../../lib/inTime.ts';
import {
  type AliasVoices,
  getDefault,
  isSwitchedOff,
  type NativeTts,
  nameWithVoice,
  resolve,
} from './alias.ts';
import type { Sounds } from './clipsForPages.ts';
import type { Engines } from './engines/index.ts';
import { isOfNow, type SpeechQueue } from './queue.ts';
import type { SavedClips } from './savedClips.ts';
import type { WithName } from './spokenName.ts';
import { limitOf } from './typedValues.ts';
import type { VoiceGate } from './voiceGate.ts';

/** Engines have limits of their own. This one keeps a clip from holding its place for good. */
const SYNTHESIS_MS = 45_000;

export interface SpeechRequest extends TtsRequest {
  /** The message that it came from: its writer may have a voice of their own. */
  sender?: ShownMessage;
  source?: TtsQueueItem['source'];
  triggerLabel?: string;
  /** For what the streamer's own actions say. */
  bypassGate?: boolean;
}

export type Spoken = { ok: true; id: string; src: string; alias: string } | { ok: false; reason: string };
const refused = (reason: string): Spoken => ({ ok: false, reason });

interface Deps {
  engines: Pick<Engines, 'get'>;
  voices: Pick<AliasVoices, 'synthesizeViaAlias'>;
  gate: Pick<VoiceGate, 'check' | 'noteSpoke'>;
  queue: SpeechQueue;
  sounds: Pick<Sounds, 'newId' | 'keep'>;
  savedClips: SavedClips;
  broadcast: Broadcast;
  withName: WithName;
}

/** Moderators and subscribers; a VIP is neither. */
function isHighlighted(sender: ShownMessage) {
  const { moderator, subscriber } = rolesOf(sender);
  return moderator || subscriber;
}

/** The voice that speaks: a stored choice whose voice is gone gives way to the next. */
function pickAlias(nativeTts: NativeTts, { platform, user, sender }: SpeechRequest): VoiceAlias | undefined {
  const { aliases, highlightAliasId, highlightAlways, userVoices } = nativeTts;
  const chosenAs = nameWithVoice(nativeTts, { ...sender, platform, user });
  const highlight = highlightAlways || (sender && isHighlighted(sender));
  return (
    (highlight && resolve(aliases, highlightAliasId)) ||
    resolve(aliases, toText(own(userVoices, chosenAs ?? ''))) ||
    getDefault(nativeTts)
  );
}

const percent = (value: unknown) => {
  const number = toNumber(value);
  return Number.isFinite(number) ? number / 100 : 1;
};

/** Null for a text that is too long to be spoken at all. */
function withinLimit(text: string, { maxCharsPerClip, onCharLimit }: NativeTts['speaking']): string | null {
  const most = limitOf(maxCharsPerClip);
  if (!most || text.length <= most) return text;
  return onCharLimit === 'skip' ? null : `${cut(text, Math.max(1, most - 1))}…`;
}

/** Speaks through the app's own engines, in the voices that the streamer made. */
export function createAppVoices(deps: Deps) {
  const { engines, voices, gate, queue, sounds, savedClips, broadcast, withName } = deps;

  async function synthesize(alias: VoiceAlias, nativeTts: NativeTts, text: string, request: SpeechRequest) {
    const { engine, name = '' } = alias;
    try {
      const work = voices.synthesizeViaAlias(alias, nativeTts, text);
      const sound = await inTime(SYNTHESIS_MS, work, 'the voice took too long');
      const { user, platform } = request;
      savedClips.save(sound, { ts: Date.now(), user, alias: name, engine, platform }, nativeTts.saveToFile);
      return sound;
    } catch (error) {
      console.warn('[native-tts] synth failed', engine, name, (error as Error).message);
      throw error;
    }
  }

  return {
    /**
     * Queues a clip and has it made meanwhile. Nothing waits in here: two lines at once would take the same free place.
     * `local`: nothing reaches the stream, since whoever asked plays the clip.
     */
    speak(request: SpeechRequest, nativeTts: NativeTts, { local = false } = {}): Spoken {
      const { text, user, platform, source = 'chat', triggerLabel = '' } = request;
      if (!text) return refused('empty');
      if (!request.bypassGate) {
        const verdict = gate.check(request, nativeTts);
        if (!verdict.allowed) return refused(`gate: ${verdict.reason}`);
      }
      const alias = pickAlias(nativeTts, request);
      if (!alias) return refused('no aliases configured');
      const { engine, name = '', voice = '' } = alias;
      if (isSwitchedOff(nativeTts, engine)) return refused(`engine ${engine} disabled`);
      if (!engines.get(engine)) return refused(`unknown engine ${engine}`);

      const { speaking } = nativeTts;
      const spoken = withinLimit(withName(request), speaking);
      if (spoken === null) return refused('over char limit (skip)');

      const full = queue.whyFull(request, speaking);
      if (full) return refused(full);

      const id = sounds.newId(engine);
      const src = `/api/native-tts/audio?id=${encodeURIComponent(id)}`;
      const about = { text: spoken, user, alias: name, voice, src };
      const item = { id, ...about, platform, engine, source, triggerLabel };
      queue.enqueue(item, { message: request.sender, isPaid: request.isPaid });
      gate.noteSpoke(request);
      const sound = synthesize(alias, nativeTts, spoken, request);
      sound.catch((error: Error) => queue.noteFailure(id, error.message));
      sounds.keep(id, sound, { local });
      if (!local) {
        broadcast('ttsAudio', {
          engine: 'native',
          nativeEngine: engine,
          id,
          src,
          isAhead: isOfNow(request),
          volume: clamp(percent(alias.volume) * percent(nativeTts.masterVolume), 0, 1),
          sinkId: nativeTts.outputDeviceId,
          sinkLabel: nativeTts.outputDeviceLabel,
          text: spoken,
          user,
          alias: name,
          voice,
        });
      }
      return { ok: true, id, src, alias: name };
    },
  };
}
export type AppVoices = ReturnType<typeof createAppVoices>;
