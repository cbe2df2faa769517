import { clamp } from '#shared/settings/rules.ts';
import type { Timers } from '../../../lib/timers.ts';
import type { SpeechQueue } from '../queue.ts';

const MS_A_CHARACTER = 55;

/** A program that speaks by itself. It never tells when it begins or ends, and takes back no line that waits in it. */
export interface Speaker {
  /** False when it didn't hear of the text. */
  speak(): boolean;
  /** Silences it. */
  stop(): void;
}
interface Turn {
  id: string;
  text: string;
  speaker: Speaker;
  /** It goes before the others. */
  isAhead: boolean;
}

interface Deps {
  queue: Pick<SpeechQueue, 'markStarted' | 'markEnded'>;
  timers: Pick<Timers, 'after'>;
}

/** Hands such a program one line after the other, each for about as long as it takes to say. */
export function createTurns({ queue, timers }: Deps) {
  let waiting: Turn[] = [];
  let speaking: Turn | undefined;
  let cancel = () => {};

  function next() {
    speaking = waiting.shift();
    if (!speaking) return;
    const { id, text, speaker } = speaking;
    if (!speaker.speak()) return end('error: not sent');
    queue.markStarted(id);
    cancel = timers.after(clamp(text.length * MS_A_CHARACTER, 2000, 45_000), () => end('ended'));
  }

  function end(reason: string) {
    cancel();
    queue.markEnded(speaking!.id, reason);
    next();
  }

  return {
    add(turn: Turn) {
      const place = turn.isAhead ? waiting.findIndex(({ isAhead }) => !isAhead) : -1;
      waiting.splice(place < 0 ? waiting.length : place, 0, turn);
      if (!speaking) next();
    },
    cut(id: string) {
      waiting = waiting.filter(turn => turn.id !== id);
      if (speaking?.id !== id) return;
      speaking.speaker.stop();
      end('ended');
    },
  };
}
