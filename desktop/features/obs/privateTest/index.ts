import type { LastObsCheck, ObsCheckedFeed, ObsCheckItem, ObsCheckRun } from '#shared/contract/obsCheck.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Feed } from '#shared/relay/destinations.ts';
import { guard } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { checkItems } from './items.ts';
import type { StreamMetrics } from './measure.ts';

export { probe } from './probe.ts';

const WAIT_MS = 3 * 60_000;
/** A stream's first seconds say little. */
const SETTLE_MS = 3000;
const SHOWN_MS = 10 * 60_000;
const TICK_MS = 1000;

interface Deps {
  keeper: Keeper;
  /** Those that OBS sends now. */
  feedsOnline: () => Feed[];
  /** Answers whether the platforms get nothing of it. They keep a stream that they have. */
  beginTest(until: number): boolean;
  /** The test waits no longer. `goLive`: the platforms get the stream from now on. */
  endTest(goLive: boolean): Promise<void>;
  probeFeed(feed: Feed): Promise<StreamMetrics>;
  /** Where this feed goes. */
  platformsFor(feed: Feed): string[];
  app: () => string;
  t: Translate;
  onChange(): void;
}

function summaryOf(feed: Feed, { video, fps, keyint }: StreamMetrics, t: Translate) {
  const parts = [
    video?.width && `${video.width}×${video.height}`,
    fps && t('{fps} fps', { fps: Math.round(fps) }),
    keyint && t('keyframes every {s} s', { s: Math.round(keyint * 10) / 10 }),
  ].filter(Boolean);
  const summary = parts.join(' · ');
  return feed === 'vertical' ? t('vertical {summary}', { summary }) : summary;
}

/** Reads what OBS sends and says what the platforms make of it. */
export function createPrivateTest(deps: Deps) {
  const { keeper, feedsOnline, beginTest, endTest, probeFeed, platformsFor, app, t, onChange } = deps;
  let run: ObsCheckRun | null = null;
  /** When the stream is read; infinity once it is being read. */
  let readAt = 0;
  const file = keeper.file<LastObsCheck | null>({
    name: 'relay/obs-check.json',
    area: 'relay',
    holds: 'object or null',
    content: () => last,
  });
  let last: LastObsCheck | null = file.load();
  let timer: NodeJS.Timeout | undefined;

  function changed() {
    clearInterval(timer);
    if (run) timer = setInterval(() => guard('relay', 'OBS check', tick), TICK_MS);
    onChange();
  }

  function finish(own: ObsCheckRun, fields: Partial<ObsCheckRun>) {
    Object.assign(own, fields, { finishedAt: Date.now() });
    const items = Object.values(own.feeds).flatMap(feed => ('items' in feed ? feed.items : []));
    const count = (wanted: ObsCheckItem['level']) => items.filter(({ level }) => level === wanted).length;
    console.log(`[relay] OBS check ${own.state} (${count('fix')} to fix, ${count('warn')} warnings)`);
    changed();
  }

  async function readFeed(feed: Feed): Promise<[Feed, ObsCheckedFeed]> {
    try {
      const metrics = await probeFeed(feed);
      const items = checkItems(metrics, { feed, platforms: platformsFor(feed), app: app(), t });
      return [feed, { items, summary: summaryOf(feed, metrics, t) }];
    } catch (error) {
      console.warn(`[relay] OBS check of ${feed}:`, messageOf(error));
      return [feed, { error: t('The stream stopped while it was being checked.') }];
    }
  }

  function keep(feeds: { items: ObsCheckItem[]; summary: string }[]) {
    const items = feeds.flatMap(feed => feed.items).filter(({ level }) => level !== 'ok');
    const fixes = items.filter(({ level }) => level === 'fix').length;
    last = {
      at: Date.now(),
      ok: fixes === 0,
      fixes,
      warnings: items.length - fixes,
      summary: feeds.map(({ summary }) => summary).join(' + '),
      items,
    };
    file.edited();
  }

  async function read(own: ObsCheckRun) {
    readAt = Number.POSITIVE_INFINITY;
    const feeds = await Promise.all(feedsOnline().map(readFeed));
    // Another run has taken its place, or none.
    if (run !== own) return;
    const checked = feeds.flatMap(([, feed]) => ('items' in feed ? feed : []));
    // Whoever streams again to have that checked is still testing.
    if (own.test && checked.length > 0) await endTest(false);
    if (run !== own) return;
    own.feeds = Object.fromEntries(feeds);
    if (checked.length > 0) {
      keep(checked);
      return finish(own, { state: 'done' });
    }
    finish(own, {
      state: 'failed',
      error: t('The stream stopped while it was being checked. Press Start Streaming and check again.'),
    });
  }

  function tick() {
    const isSending = feedsOnline().length > 0;
    const now = Date.now();
    const before = JSON.stringify(run);
    if (run?.state === 'waiting') {
      if (isSending) {
        run.state = 'checking';
        readAt = now + SETTLE_MS;
      } else if (now >= run.until) finish(run, { state: 'expired' });
    } else if (run?.state === 'checking' && now >= readAt) {
      if (isSending) void read(run);
      else run.state = 'waiting';
    } else if (run?.finishedAt && now - run.finishedAt > SHOWN_MS) run = null;
    if (JSON.stringify(run) !== before) changed();
  }

  function begin(fields: Pick<ObsCheckRun, 'state' | 'test' | 'until'>) {
    const startedAt = fields.until - WAIT_MS;
    run = { ...fields, startedAt, wrongKey: false, error: '', feeds: {}, finishedAt: 0 };
    readAt = startedAt;
    return run;
  }

  return {
    start() {
      const state = feedsOnline().length > 0 ? 'checking' : 'waiting';
      const until = Date.now() + WAIT_MS;
      // Whoever hears of the test asks whether its check runs: one without is taken for forgotten.
      const own = begin({ state, test: true, until });
      own.test = beginTest(until);
      changed();
      console.log(`[relay] OBS check started (${own.test ? 'test' : 'live stream'})`);
    },
    /** The one that waited when the app ended: its stream stays private until it is read, or the time is over. */
    takeUp(until: number) {
      if (until <= Date.now()) return;
      begin({ state: 'waiting', test: true, until });
      changed();
    },
    /** `goLive`: the platforms get the stream from now on. */
    async stop(goLive: boolean) {
      run = null;
      await endTest(goLive);
      changed();
    },
    view: () => ({ obsCheck: run && { ...run }, lastObsCheck: last }),
    end() {
      run = null;
      clearInterval(timer);
    },
  };
}
export type PrivateTest = ReturnType<typeof createPrivateTest>;
