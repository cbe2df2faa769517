import { keepNewest } from '../../lib/maps.ts';
import { createTimers } from '../../lib/timers.ts';
import type { Sound } from './engines/index.ts';

const LIFETIME_MS = 5 * 60_000;
const MOST = 64;
/** Pages load a clip at once: nobody is there to play this one. */
const UNFETCHED_MS = 30_000;
/** Far longer than a clip and all that may play before it. */
const UNHEARD_MS = 10 * 60_000;

interface Clip {
  sound: Promise<Sound>;
  /** Whoever asked for it plays it, and reports nothing. */
  local: boolean;
  isFetched: boolean;
  cancel(): void;
}

/**
 * Holds the sound of each clip for the pages that play it, of which every scene in OBS may have one. They may ask before
 * it is made. `giveUp` is told of clips whose end nobody will report: they would stand in the queue for ever, and keep
 * other viewers out.
 */
export function createSounds(giveUp: (id: string) => void) {
  const clips = new Map<string, Clip>();
  const timers = createTimers();

  function giveUpAfter(ms: number, id: string, clip: Clip) {
    clip.cancel();
    clip.cancel = timers.after(ms, () => giveUp(id));
  }

  return {
    newId: (engine: string) =>
      `${engine}_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`,

    async keep(id: string, sound: Promise<Sound>, { local = false } = {}) {
      const clip: Clip = { sound, local, isFetched: false, cancel() {} };
      keepNewest(clips, MOST);
      clips.set(id, clip);
      timers.after(LIFETIME_MS, () => clips.delete(id));
      const isMade = await sound.then(
        () => true,
        () => false,
      );
      if (local && !isMade) giveUp(id);
      else if (!clip.isFetched) giveUpAfter(UNFETCHED_MS, id, clip);
    },

    /** Null for a clip that is gone. Waits until it is made, and throws when it couldn't be. */
    async soundOf(id: string): Promise<Sound | null> {
      const clip = clips.get(id);
      if (!clip) return null;
      clip.isFetched = true;
      giveUpAfter(UNHEARD_MS, id, clip);
      const sound = await clip.sound;
      if (clip.local) {
        clips.delete(id);
        clip.cancel();
        giveUp(id);
      }
      return sound;
    },
    stop: timers.stop,
  };
}
export type Sounds = ReturnType<typeof createSounds>;
