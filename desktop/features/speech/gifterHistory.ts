/*
 * Decides whether a TikTok viewer's gifts earn a reading, from two sources: the stored all-time
 * totals, looked up by id, and the hub's rows for the current stream. The stored total is asked
 * first, and the stream's row can still save a viewer whom it doesn't pass. Each all-time decision
 * for a named viewer goes into a short log that tells how it came about.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { toText } from '#shared/settings/rules.ts';
import type { Hub } from '../../hub/index.ts';
import { lower } from './typedValues.ts';

const LOG_MAX = 500;

type Decision = {
  at: number;
  user: string;
  decision: string;
  threshold: number;
  coinsTotal: number;
  /**
   * Equals `coinsTotal` when the streamer has set no channel.
   */
  channelOnly: number;
  channel: string;
  /**
   * Also false when the lookup failed with an error.
   */
  foundInMetrics: boolean;
  /**
   * True once a row of this stream was found, even if its value was too low to help.
   */
  sessionFallback: boolean;
  sessionValue: number;
  result: boolean;
};

interface Deps {
  /** What viewers gave on all evenings. */
  viewers: {
    getUser(
      platform: string,
      viewer: string,
    ): { coinsTotal?: number; coinsByChannel?: Record<string, number> } | null;
    /** The streamer's own channel; empty when unset. */
    getDefaultChannel(): string;
  };
  supporters: Pick<Hub['audience']['supporters'], 'topTiktokGifters' | 'gifterOf'>;
  /** Logs every decision. */
  verbose: boolean;
}

/** Answers for read-aloud whether a TikTok viewer has given enough, now or ever, under whichever nickname. */
export function createGifterHistory({ viewers, supporters, verbose }: Deps) {
  const log: Decision[] = [];

  // Doesn't throw when the stored data can't be read: that becomes the decision `ERROR`, and the
  // caller can go on to this stream's gifts.
  function lookUp(id: string, threshold: number) {
    const unknown = { coinsTotal: 0, channelOnly: 0, channel: '*', foundInMetrics: false };
    try {
      const viewer = viewers.getUser('tiktok', id);
      if (!viewer) return { ...unknown, decision: 'NOT_FOUND' };
      const channel = lower(viewers.getDefaultChannel());
      const coinsTotal = viewer.coinsTotal ?? 0;
      const channelOnly = channel ? (viewer.coinsByChannel?.[channel] ?? 0) : coinsTotal;
      // The larger number counts: 500 in total and 20 in the streamer's channel pass a threshold
      // of 100.
      const decision = Math.max(coinsTotal, channelOnly) >= threshold ? 'PASS' : 'FAIL_BELOW_MIN';
      return { coinsTotal, channelOnly, channel: channel || '*', foundInMetrics: true, decision };
    } catch (error) {
      console.warn('[hist-gifter] lookup failed:', (error as Error)?.message ?? error);
      return { ...unknown, decision: 'ERROR' };
    }
  }

  function note(entry: Decision) {
    log.push(entry);
    // The oldest entry goes, so a long stream can't grow the log beyond its limit.
    if (log.length > LOG_MAX) log.shift();
    if (!verbose) return;
    const { decision, user, coinsTotal, channelOnly, channel, threshold, sessionFallback, sessionValue } =
      entry;
    console.log(
      `[hist-gifter] ${decision} user="${user}" total=${coinsTotal} channelOnly=${channelOnly}`,
      `channel=${channel} threshold=${threshold}${sessionFallback ? ` sessionFallback=${sessionValue}` : ''}`,
    );
  }

  return {
    isTopTiktokGifter(message: ShownMessage, count = 3, minCoins = 0) {
      const gifter = supporters.gifterOf(message);
      // `includes` compares objects by identity, so `gifterOf` must return the very row that
      // stands in the top list, not a copy.
      return gifter !== undefined && supporters.topTiktokGifters(count, minCoins).includes(gifter);
    },

    /** By the viewer's all-time total, else by this stream's gifts. */
    hasHistoricalTiktokGiftTotal(message: ShownMessage, minCoins = 1): boolean {
      const user = toText(message.user);
      // A message without a name is refused before anything is looked up or logged.
      if (!user) return false;
      // Whole coins, at least 1: 2.9 becomes 2, while 0, a negative number or NaN becomes 1.
      // Without that floor, a total of 0 would pass a threshold of 0.
      const threshold = Math.max(1, Math.floor(minCoins) || 1);
      const found = lookUp(toText(message.platformUserId), threshold);
      const row = found.decision === 'PASS' ? undefined : supporters.gifterOf(message);
      const savedByRow = row !== undefined && row.value >= threshold;
      // Keeps the first outcome in the entry: a total of 10 against 100, saved by 300 coins today,
      // is logged as `FAIL_BELOW_MIN_PASS_SESSION_FALLBACK`.
      const before = found.decision === 'NOT_FOUND' ? '' : `${found.decision}_`;
      const result = found.decision === 'PASS' || savedByRow;
      note({
        at: Date.now(),
        user,
        ...found,
        decision: savedByRow ? `${before}PASS_SESSION_FALLBACK` : found.decision,
        threshold,
        sessionFallback: row !== undefined,
        sessionValue: row?.value ?? 0,
        result,
      });
      return result;
    },
    // A new array, so a caller that sorts or empties it leaves the log as it is.
    log: () => [...log],
  };
}
