import type { Broadcast } from '#shared/contract/index.ts';

const FAILURE_THRESHOLD = 3;

/** Tells the streamer when the bot's posts keep failing, and when they work again. */
export function createBotHealth(broadcast: Broadcast) {
  let failures = 0;
  let degraded = false;

  return {
    success() {
      failures = 0;
      if (!degraded) return;
      degraded = false;
      broadcast('botStatus', { ok: true });
    },
    failure(reason: unknown) {
      failures++;
      if (degraded || failures < FAILURE_THRESHOLD) return;
      degraded = true;
      console.warn(`[BOT] ${failures} consecutive chat-post failures: notifying frontend`);
      broadcast('botStatus', { ok: false, reason: String(reason ?? '') });
    },
    isDegraded: () => degraded,
  };
}
