/** Kept for the next sound: opening it takes a moment. */
const KEEP_MS = 3000;
/** A page that nobody has clicked yet may not sound. What it missed must not burst out later. */
const LATE_MS = 1000;

/**
 * Where a page plays its own sounds. It is opened for a sound and let go once all is quiet: an idle one takes as much
 * time from the game beside it as one that sounds.
 */
export function createSoundDevice() {
  let context: AudioContext | null = null;
  let quietAt = 0;
  let timer: ReturnType<typeof setTimeout>;

  function close() {
    clearTimeout(timer);
    context?.close().catch(() => {});
    context = null;
  }

  return {
    /** For a sound of so many seconds; null when its moment has passed. Throws where there is no audio. */
    async open(seconds: number): Promise<AudioContext | null> {
      const now = performance.now();
      context ??= new AudioContext();
      quietAt = Math.max(quietAt, now + seconds * 1000);
      clearTimeout(timer);
      timer = setTimeout(close, quietAt - now + KEEP_MS);
      const opened = context;
      if (opened.state !== 'running') await opened.resume().catch(() => {});
      return performance.now() - now > LATE_MS ? null : opened;
    },
    close,
  };
}
