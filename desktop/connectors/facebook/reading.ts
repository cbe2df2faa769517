import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import type { HiddenPage, Site } from '../signedInPage/index.ts';
import { type FacebookPageRead, type FacebookRow, READ_SCRIPT } from './pageScripts.ts';
import { chatMessage, createRepeats, rowToItem, starsToEvent } from './rows.ts';
import { SETTLE_MS } from './search.ts';
import { isLoginUrl } from './target.ts';

interface Deps {
  page: HiddenPage;
  site: Site;
  onMessage: (message: ChatLine | PlatformEvent) => void;
}

const CHECK_MS = 20_000;
/** So many checks in a row end the live. */
const END_CHECKS = 3;
/** A live that nobody writes in needs the page's word that it is on. */
const SILENT_MS = 60_000;
const STALLED_MS = 10 * 60_000;
const DEAD_PAGE_MS = 30_000;
/** The network may be back in a moment, as after sleep. */
const RETRY_MS = 5000;

/** Reads the comments of one live after the other. */
export function createReading({ page, site, onMessage }: Deps) {
  const isRepeat = createRepeats();
  const stats = { rows: 0, chats: 0, stars: 0, skipped: 0, reloads: 0, lastChatAt: 0, articles: 0 };
  let url = '';
  /** Until the page or a comment says so, a pasted link may lead to a live that is over or has yet to begin. */
  let isOn = false;
  let endChecks = 0;
  let loadedAt = 0;
  let mayLoadAt = 0;
  let lastCheckAt = 0;
  let lastRowAt = 0;
  let lastReloadAt = Number.NEGATIVE_INFINITY;

  async function load() {
    loadedAt = performance.now();
    mayLoadAt = loadedAt + DEAD_PAGE_MS;
    try {
      await page.load(url, { settleMs: SETTLE_MS });
    } catch (error) {
      mayLoadAt = performance.now() + RETRY_MS;
      // What the browser shows instead would pass for a live that is over.
      page.close();
      throw error;
    }
    lastRowAt = performance.now();
  }

  function passOnRow(row: FacebookRow, now: number) {
    stats.rows++;
    const item = rowToItem(row);
    if (!item) return void stats.skipped++;
    if (isRepeat(item, now, loadedAt)) return;
    lastRowAt = now;
    isOn = true;
    const timestamp = Date.now();
    if (item.kind === 'stars') {
      stats.stars++;
      onMessage(starsToEvent(item, timestamp));
      if (item.text) onMessage(chatMessage(item, timestamp));
    } else {
      stats.chats++;
      stats.lastChatAt = timestamp;
      onMessage(chatMessage(item, timestamp));
    }
  }

  async function check({ live, ended }: FacebookPageRead, now: number) {
    lastCheckAt = now;
    const silence = now - lastRowAt;
    endChecks = ended || (!live && silence > SILENT_MS) ? endChecks + 1 : 0;
    if (endChecks >= END_CHECKS) return 'over';
    if (live && silence > STALLED_MS && now - lastReloadAt > STALLED_MS) {
      stats.reloads++;
      lastReloadAt = now;
      console.log('[facebook] no new comments for a while; reloading the live page once');
      await load();
    }
    return 'on';
  }

  return {
    /** Since the app's start. */
    stats,
    isOn: () => isOn,

    /** Answers the address of the page that wants a sign-in instead, if any. */
    async begin(address: string) {
      url = address;
      isOn = false;
      await load();
      endChecks = 0;
      lastCheckAt = performance.now();
      return isLoginUrl(page.address(), site) ? page.address() : '';
    },

    async read(): Promise<'on' | 'over' | 'loginWall'> {
      if (!page.window()) {
        // One that dies at every load must not keep the computer busy.
        if (performance.now() > mayLoadAt) await load();
        return 'on';
      }
      if (isLoginUrl(page.address(), site)) return 'loginWall';
      const read = (await page.run(READ_SCRIPT)) as FacebookPageRead | undefined;
      if (!read) return 'on';
      if (read.loginWall) return 'loginWall';
      const now = performance.now();
      stats.articles = read.articles;
      isOn ||= read.live && !read.ended;
      for (const row of read.rows) passOnRow(row, now);
      return now - lastCheckAt < CHECK_MS ? 'on' : check(read, now);
    },
  };
}
