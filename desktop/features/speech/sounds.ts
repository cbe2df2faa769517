import { keepNewest } from '../../lib/maps.ts';
import { createTimers } from '../../lib/timers.ts';
import type { Sound } from './engines/index.ts';

const LIFETIME_MS = 5 * 60_000;
const MOST = 64;
/** Pages load a clip at once: nobody is there to play this one. */
const UNFETCHED_MS = 30_000;
/** Far longer than any clip and all that may wait before it. */
const UNHEARD_MS = 10 * 60_000;

interface Waiting {
  sound: Promise<Sound>;
  expiresAt: number;
  /** Somebody has the clip, and will tell when it ends. */
  fetched(): void;
  served(): void;
}

/**
 * Holds the sound of each clip until a page takes it, which may ask before it is made. `giveUp` is told of those whose
 * end nobody will report: they would stand in the queue for ever, and keep others out.
 */
export function createSounds(giveUp: (id: string) => void) {
  const waiting = new Map<string, Waiting>();
  const timers = createTimers();

  function sweep() {
    const now = Date.now();
    for (const [id, { expiresAt }] of waiting) if (expiresAt <= now) waiting.delete(id);
    keepNewest(waiting, MOST);
  }

  return {
    newId: (engine: string) =>
      `${engine}_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`,

    /** `local`: whoever asked for the clip plays it, and reports nothing. */
    keep(id: string, sound: Promise<Sound>, { local = false } = {}) {
      sweep();
      let cancel = () => {};
      let isFetched = false;
      const after = (ms: number) => {
        cancel();
        cancel = timers.after(ms, () => giveUp(id));
      };
      waiting.set(id, {
        sound,
        expiresAt: Date.now() + LIFETIME_MS,
        fetched() {
          isFetched = true;
          after(UNHEARD_MS);
        },
        served: () => local && after(0),
      });
      sound.then(
        () => isFetched || after(UNFETCHED_MS),
        () => (local ? after(0) : isFetched || after(UNFETCHED_MS)),
      );
    },

    /**
     * Null for a clip that is gone, or was taken. Waits until it is made, and throws when it couldn't be. All who wait
     * for one get it.
     */
    async take(id: string): Promise<Sound | null> {
      const clip = waiting.get(id);
      if (!clip) return null;
      clip.fetched();
      const sound = await clip.sound;
      waiting.delete(id);
      clip.served();
      return sound;
    },
    stop: timers.stop,
  };
}
export type Sounds = ReturnType<typeof createSounds>;
