import { keepNewest } from '../../lib/maps.ts';

const RECENT_GIFTS_MAX = 200;
const REPEATS_MS = 4000;
const REPORT_MS = 60_000;

/** TikTok sends one gift several times within seconds, at times with a new id each time. */
export function createRecentGifts() {
  const recentGifts = new Map<string, number>();
  let tally = { accepted: 0, deduped: 0, since: performance.now() };

  return {
    /** A match doesn't renew the entry: repeats can't keep a gift alive. */
    isDuplicateGift(signatures: string[]): boolean {
      const now = performance.now();
      for (const [signature, at] of recentGifts) if (now - at > REPEATS_MS) recentGifts.delete(signature);
      if (signatures.some(signature => recentGifts.has(signature))) return true;
      for (const signature of signatures) recentGifts.set(signature, now);
      keepNewest(recentGifts, RECENT_GIFTS_MAX);
      return false;
    },

    noteGiftAcceptance(accepted: boolean) {
      tally[accepted ? 'accepted' : 'deduped']++;
      if (performance.now() - tally.since < REPORT_MS) return;
      console.log(`[tiktok/gift-dedup] last 60s: accepted=${tally.accepted} deduped=${tally.deduped}`);
      tally = { accepted: 0, deduped: 0, since: performance.now() };
    },
  };
}
