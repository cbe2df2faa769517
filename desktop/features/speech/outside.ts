import type { TtsQueueItem } from '#shared/contract/speech.ts';
import { clamp } from '#shared/settings/rules.ts';
import type { Timers } from '../../lib/timers.ts';
import type { SpeechQueue } from './queue.ts';

const MS_A_CHARACTER = 55;

/** What became of a text that was handed to a speech service or program of its own. */
export interface HandedOver {
  ok: boolean;
  /** For the log. */
  error?: string;
  /** Who speaks it, as the queue shows it. Without one the queue never hears of the text. */
  alias?: string;
  /** Why chat falls silent, in a sentence for the streamer. */
  down?: string;
}

/** Speaks by itself, and never tells when it begins or ends. `voice` stands in for the one in its settings. */
export interface OutsideEngine {
  speak(text: string, voice?: string): HandedOver;
}

interface Deps {
  queue: Pick<SpeechQueue, 'enqueue' | 'markStarted' | 'markEnded'>;
  timers: Pick<Timers, 'after'>;
}

/** Lets the queue, the chat commands and the streamer's actions see what such an engine speaks, for about as long. */
export const createExternalQueue =
  ({ queue, timers }: Deps) =>
  ({
    text,
    engine,
    platform,
    alias,
    ...more
  }: Pick<TtsQueueItem, 'text' | 'engine'> & Partial<TtsQueueItem>) => {
    const id = `${engine}-${Date.now()}-${Math.random().toString(36).slice(2, 5)}`;
    queue.enqueue({
      ...{ user: '', voice: '', src: '', source: 'chat', triggerLabel: '', ...more },
      ...{ id, text, engine, platform: platform || 'twitch', alias: alias || engine },
    });
    queue.markStarted(id);
    timers.after(clamp(text.length * MS_A_CHARACTER, 2000, 45_000), () => queue.markEnded(id));
  };
export type EnqueueExternal = ReturnType<typeof createExternalQueue>;
