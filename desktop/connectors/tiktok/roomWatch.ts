const CHECK_MS = 120_000;
/** TikTok's answers waver: one "not live" ends nobody's stream. */
const MISSES = 2;

/** A socket can stay open on a live that is over. Answers what stops the watch. */
export function watchRoomLive(isLive: () => Promise<boolean | undefined>, onOver: () => void) {
  let misses = 0;
  let stopped = false;

  function stop() {
    stopped = true;
    clearInterval(timer);
  }

  const timer = setInterval(async () => {
    const live = await isLive();
    if (stopped) return;
    misses = live === false ? misses + 1 : 0;
    if (misses < MISSES) return;
    stop();
    onOver();
  }, CHECK_MS).unref();
  return stop;
}
