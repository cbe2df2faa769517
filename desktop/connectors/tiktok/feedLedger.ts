/*
 * Compares two feeds of the same chat and lets each message with an id through once. A delivery is
 * entered under its message id at once, and its answer tells the caller whether to show it. A
 * timer later sorts the settled entries into statistics, because only after a while is it clear
 * that the other feed won't bring the message. The timer starts with the first new entry and runs
 * until `stop`.
 */
import type { TikTokFeedStats } from '#shared/contract/tiktok.ts';
import { cut, own } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';
import type { Heard } from '../../lib/savedSeen.ts';
import type { Log } from './diagnostics.ts';
import { count, readMsgId, resolveUserName } from './payload.ts';

const CHAT_LEDGER_MAX = 5000;
const RESCUED_RECENT_MAX = 25;
/** A page that loads replays chat of the past. */
const STALE_MS = 120_000;
const SWEEP_MS = 15_000;
/** Until then the other feed may still bring the same message. */
const SETTLED_MS = 45_000;
const SUMMARY_MS = 5 * 60_000;

/** The normal feed, or the signed-in page. */
export type Source = 'primary' | 'page';

interface Entry {
  at: number;
  /** When each feed brought it first; 0 is never. */
  primaryAt: number;
  pageAt: number;
  user: string;
  textLen: number;
  preview: string;
  /**
   * Whether each feed was up when the message first came. Without this, a feed that was down would
   * seem to have missed it.
   */
  primaryLive: boolean;
  pageLive: boolean;
  classified: boolean;
}

const noStats = () => ({
  since: Date.now(),
  both: 0,
  rescued: 0,
  pageCarried: 0,
  primaryOnly: 0,
  pageStale: 0,
  duplicatesSuppressed: 0,
  pageLeadMsTotal: 0,
  lastSummaryAt: 0,
  recentRescued: [] as TikTokFeedStats['recentRescued'],
});

interface Deps {
  log: Pick<Log, 'record'>;
  heard: Pick<Heard, 'add' | 'isOfLastRun'>;
  isPrimaryLive: () => boolean;
  isPageFeedLive: () => boolean;
}

/** Both feeds bring the same chat. The first delivery of a message counts, whichever feed it came by. */
export function createFeedLedger({ log, heard, isPrimaryLive, isPageFeedLive }: Deps) {
  const ledger = new Map<string, Entry>();
  let stats = noStats();
  let lastSummary = '';
  let sweeping: NodeJS.Timeout | undefined;

  const compared = () => stats.both + stats.rescued + stats.primaryOnly;

  function rescue({ pageAt, user, preview, textLen }: Entry) {
    stats.rescued++;
    stats.recentRescued.push({ at: pageAt, user, preview });
    if (stats.recentRescued.length > RESCUED_RECENT_MAX) stats.recentRescued.shift();
    console.log(
      `[tiktok/feeds] page feed rescued a chat the primary never delivered: user=${user} text="${preview}"`,
    );
    log.record('tiktok-feeds', { kind: 'rescued', user, textLen, rescuedTotal: stats.rescued });
  }

  // With primaryAt 5000 and pageAt 4400 the page led by 600 ms; the lead is negative where the
  // primary came first. A message that came by the primary alone while the page was down says
  // nothing about either feed and isn't counted.
  function classify(entry: Entry) {
    const { primaryAt, pageAt, primaryLive, pageLive } = entry;
    if (primaryAt && pageAt) {
      stats.both++;
      stats.pageLeadMsTotal += primaryAt - pageAt;
    } else if (pageAt && primaryLive) rescue(entry);
    else if (pageAt) stats.pageCarried++;
    else if (pageLive) stats.primaryOnly++;
  }

  function summarize() {
    const { both, rescued, primaryOnly, pageCarried } = stats;
    const summary = [both, rescued, primaryOnly, pageCarried].join('/');
    // Silent while there is nothing to compare, within five minutes of the last summary, or when
    // no number has changed. As `lastSummaryAt` starts at 0, the first summary doesn't wait.
    if (!compared() || Date.now() - stats.lastSummaryAt < SUMMARY_MS || summary === lastSummary) return;
    stats.lastSummaryAt = Date.now();
    lastSummary = summary;
    console.log(
      `[tiktok/feeds] summary: both=${both} rescuedByPage=${rescued} primaryOnly=${primaryOnly} pageCarried=${pageCarried}`,
    );
    log.record('tiktok-feeds', { kind: 'summary', both, rescued, primaryOnly, pageCarried });
  }

  /** Classified entries stay, so that a late copy is still dropped. */
  function sweepChatLedger() {
    const settled = Date.now() - SETTLED_MS;
    for (const entry of ledger.values()) {
      // `at` is the first delivery, so copies don't put off the sorting. With a sweep every 15
      // seconds, an entry is sorted about 45 to 60 seconds after it came.
      if (entry.classified || entry.at > settled) continue;
      entry.classified = true;
      classify(entry);
    }
    summarize();
  }

  return {
    /** False for a message that was delivered already, and for a page's old ones. */
    acceptChatDelivery(data: unknown, source: Source, preview: string): boolean {
      const now = Date.now();
      const createdAt = count(own(own(data, 'common'), 'createTime'));
      // Comes before the ledger, so that an old message leaves no entry. A message without a
      // creation time passes.
      if (source === 'page' && createdAt > 0 && now - createdAt > STALE_MS) {
        stats.pageStale++;
        return false;
      }
      const id = readMsgId(data);
      // Without an id there is nothing to compare, so the message is let through and stays out of
      // the statistics.
      if (!id) return true;
      heard.add(id);

      const known = ledger.get(id);
      const entry: Entry = known ?? {
        at: now,
        primaryAt: 0,
        pageAt: 0,
        user: resolveUserName(own(data, 'user')),
        textLen: preview.length,
        preview: cut(preview, 60),
        primaryLive: isPrimaryLive(),
        pageLive: isPageFeedLive(),
        classified: false,
      };
      // Also counts a copy that the same feed brings twice.
      if (known) stats.duplicatesSuppressed++;
      else {
        ledger.set(id, entry);
        keepNewest(ledger, CHAT_LEDGER_MAX);
        // Unref'd, so the timer alone doesn't keep the process running.
        sweeping ??= setInterval(sweepChatLedger, SWEEP_MS).unref();
      }
      // Only the first time by each feed is kept; a later copy would distort the lead.
      entry[source === 'page' ? 'pageAt' : 'primaryAt'] ||= now;
      // A message known from the last run is still entered and compared, but not delivered again.
      return !known && !heard.isOfLastRun(id);
    },

    getFeedStats(): TikTokFeedStats {
      const { pageLeadMsTotal, lastSummaryAt: _, recentRescued, ...counts } = stats;
      return {
        ...counts,
        compared: compared(),
        avgPageLeadMs: counts.both ? Math.round(pageLeadMsTotal / counts.both) : 0,
        recentRescued: [...recentRescued],
      };
    },
    // The ids are forgotten too: the next delivery of one starts a new entry.
    resetFeedStats() {
      stats = noStats();
      ledger.clear();
    },
    stop() {
      // Clearing the variable lets `??=` start a new timer with the next new message.
      clearInterval(sweeping);
      sweeping = undefined;
    },
  };
}
export type FeedLedger = ReturnType<typeof createFeedLedger>;
