import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { OutsideEngineId } from '#shared/speechCatalog.ts';
import type { Timers } from '../../../lib/timers.ts';
import type { Store } from '../../../store/index.ts';
import type { SpeechRequest } from '../appVoices.ts';
import { isOfNow, type SpeechQueue } from '../queue.ts';
import { createTurns, type Speaker } from './turns.ts';

/** Pages load a clip at once: without one, nobody is there to play it. */
const UNPLAYED_MS = 30_000;
/** Far longer than a clip and all that may play before it. */
const UNHEARD_MS = 10 * 60_000;

/** What became of a text that was handed to a speech service or program of its own. */
export interface HandedOver {
  ok: boolean;
  /** For the log. */
  error?: string;
  /** There was only no room for it: nothing is broken. */
  isFull?: true;
  /** Who speaks it, as the queue shows it. */
  alias?: string;
  /** Why chat falls silent, in a sentence for the streamer. */
  down?: string;
  /** What pages play of it: one sound under its id, or several. */
  clip?: { id: string; src: string; sounds?: readonly string[] };
  /** It is no page that plays it. */
  speaker?: Speaker;
}

/** `voice` stands in for the one in its settings. `isAhead`: pages play it before the chat that waits. */
export interface OutsideEngine {
  speak(text: string, voice?: string, isAhead?: boolean): HandedOver;
}

interface Deps {
  store: Pick<Store, 'settings'>;
  engines: Record<OutsideEngineId, OutsideEngine>;
  queue: SpeechQueue;
  timers: Pick<Timers, 'after'>;
  /** How many pages play speech. */
  players: () => number;
}

/** Speaks through services and programs beside the app, in the same queue as its own voices. */
export function createOutsideSpeech({ store, engines, queue, timers, players }: Deps) {
  const turns = createTurns({ queue, timers });

  /** `text` as it is spoken, the name included. */
  return function speakOutside(
    engine: OutsideEngineId,
    text: string,
    { user, platform, isPaid, sender, source = 'chat', triggerLabel = '' }: Omit<SpeechRequest, 'text'>,
    voice = '',
  ): HandedOver {
    const full = queue.whyFull({ platform, user, isPaid, sender }, store.settings.nativeTts.speaking);
    if (full) return { ok: false, error: full, isFull: true };
    const isAhead = isOfNow({ source, isPaid });
    const handed = engines[engine].speak(text, voice, isAhead);
    const { ok, alias = '', clip, speaker } = handed;
    if (!ok) return handed;

    const id = clip?.id ?? `${engine}-${Date.now()}-${Math.random().toString(36).slice(2, 5)}`;
    const about = { id, text, user, platform, engine, voice, alias: alias || engine, src: clip?.src ?? '' };
    const item: TtsQueueItem = { ...about, source, triggerLabel };
    if (speaker) {
      queue.enqueue(item, { message: sender, isPaid, cut: () => turns.cut(id) });
      turns.add({ id, text, speaker, isAhead });
    } else {
      queue.enqueue(item, { message: sender, isPaid, sounds: clip?.sounds });
      timers.after(players() > 0 ? UNHEARD_MS : UNPLAYED_MS, () => queue.giveUp(id));
    }
    return handed;
  };
}
export type SpeakOutside = ReturnType<typeof createOutsideSpeech>;
