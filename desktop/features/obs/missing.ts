import { pause } from '../../lib/pause.ts';

interface Deps {
  /** Looks whether OBS runs on this PC; null where that can't be told. */
  isOpen: () => Promise<boolean | null>;
  everyMs: number;
}

/** Notices that OBS itself is gone. A lost link doesn't mean that: OBS may well stream on without it. */
export function createMissing({ isOpen, everyMs }: Deps) {
  /** Only an OBS that was seen on this PC can be missed here. */
  let isHere = false;
  let search = new AbortController();

  async function look(signal: AbortSignal, onGone: () => void) {
    while (!signal.aborted) {
      await pause(everyMs, signal);
      if (!signal.aborted && (await isOpen()) === false && !signal.aborted) return onGone();
    }
  }

  return {
    async linked() {
      search.abort();
      isHere = false;
      isHere = (await isOpen()) === true;
    },
    lost(onGone: () => void) {
      search = new AbortController();
      if (isHere) void look(search.signal, onGone);
    },
    stop: () => search.abort(),
  };
}
