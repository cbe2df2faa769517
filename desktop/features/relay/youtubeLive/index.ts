import type { Words } from '#shared/amountWords.ts';
import type { YoutubeLiveState } from '#shared/contract/youtubeLive.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { withoutRecorded } from '#shared/relay/recordedTitle.ts';
import { toText } from '#shared/settings/rules.ts';
import type { YoutubeAuth } from '../../../connectors/youtubeAuth/index.ts';
import type { YoutubeFree } from '../../../connectors/youtubeFree/index.ts';
import { quotaResetAt } from '../../../connectors/youtubeUsage/index.ts';
import { guard } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import type { Notifications } from '../../../notices/notifications.ts';
import type { Settings } from '../../../store/index.ts';
import { PRIVACY, YoutubeTrouble, youtubeCalls } from './calls.ts';
import { type CheckResult, checkYoutube, RETRY_TRIES, type YoutubeWishes } from './check.ts';
import { createEnding } from './ending.ts';
import { createMemory, forgetStream } from './memory.ts';
import { createNextTitle } from './nextTitle.ts';
import { createNotices } from './notices.ts';
import { createMade } from './ownBroadcasts.ts';
import { autoReport } from './report.ts';
import type { Sending } from './sending.ts';

export { isYoutubeOn, type Sending } from './sending.ts';

const TICK_MS = 5000;
/** YouTube needs so long to see a stream, and its own Auto-start still longer. */
const AUTO_GRACE_MS = 8000;
const GRACE_MS = 20_000;
const EARLY_MS = 120_000;
const STUCK_AFTER_MS = 600_000;
const OVER_MS = 90_000;
/** Between two checks. Each costs units of the day. */
const PACE = { act: 10_000, usual: 30_000, stuck: 180_000, live: 300_000 };
const PAGES_AT_ONCE = 3;

/** What the streamer wants, as it is saved. */
export const youtubeWishes = ({
  youtubeAuto,
  youtubePrivacy,
  youtubeTitle,
}: Partial<Settings['relay']>): YoutubeWishes => ({
  auto: youtubeAuto !== false,
  privacy: PRIVACY.find(one => one === youtubePrivacy) ?? 'public',
  title: toText(youtubeTitle),
});

interface Deps {
  /** Keeps what it made on YouTube. */
  keeper: Keeper;
  api: YoutubeAuth['api'];
  getToken: () => Promise<string | null>;
  sending: () => Sending | Promise<Sending>;
  /** The stream goes out from the cloud: it goes on without this PC. */
  onCloud: () => boolean;
  protection: () => boolean;
  wishes: () => YoutubeWishes;
  /** When the stream before this one ended, or before the next one; 0 where nobody knows. */
  lastEndAt: () => number;
  /** The stream is a video, whose title may say so. */
  isVideo: () => boolean;
  /** YouTube's public page of a broadcast, which costs nothing. */
  pageOf: YoutubeFree['viewers'];
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  viewerWords: Pick<Words, 't'>;
  t: Translate;
}

/**
 * Gets the stream public on YouTube without YouTube Studio, as private as the streamer asked, and ends there what it
 * made when the stream is over.
 */
export function createYoutubeLive(deps: Deps) {
  const {
    keeper,
    api,
    getToken,
    sending,
    onCloud,
    protection,
    wishes,
    lastEndAt,
    isVideo,
    pageOf,
    notifications,
    viewerWords,
    t,
  } = deps;
  const made = createMade(keeper);
  const memory = createMemory(made);
  const nextTitle = createNextTitle({ keeper, lastEndAt });
  const notices = createNotices(notifications, t);
  let timer: NodeJS.Timeout | undefined;
  let result: CheckResult | null = null;
  let [offSince, checkedAt, pagesAt, soonAt, quotaUntil] = [0, 0, 0, 0, 0];
  /** Their pages have said that they are live, and are not asked again. */
  const doubted = new Set<string>();
  let busy: Promise<void> | null = null;
  /** Who may watch, and what it is to be called, as the last check knew it. */
  let [privacy, title] = ['', ''];
  const wished = () => {
    const wish = wishes();
    const given = nextTitle.get();
    return { ...wish, title: wish.title.trim() || (isVideo() ? given : withoutRecorded(given)) };
  };

  const connect = async () => {
    const token = await getToken().catch(() => null);
    return token ? youtubeCalls(api, token, t) : null;
  };
  const ending = createEnding({ made, connect, tell: notices.notEnded });
  function run(step: () => Promise<void>) {
    busy = step().finally(() => {
      busy = null;
    });
    return busy;
  }

  async function check() {
    const now = Date.now();
    checkedAt = now;
    soonAt = 0;
    const wish = wished();
    const { auto } = wish;
    ({ privacy, title } = wish);
    try {
      const youtube = await connect();
      result =
        youtube &&
        (await checkYoutube({ youtube, memory, wishes: wish, protection: protection(), viewerWords, t }));
      if (result?.isQuotaUsedUp) quotaUntil = quotaResetAt(now);
    } catch (error) {
      console.warn('[relay] YouTube check failed:', messageOf(error));
      if (error instanceof YoutubeTrouble && error.isQuota) quotaUntil = quotaResetAt(now);
      // A question that got no answer says nothing of the stream, and viewers who watch need nobody's hand.
      if (auto && error instanceof YoutubeTrouble && !result?.live) {
        const before = result ?? {
          receiving: true,
          live: false,
          waiting: [],
          autoStop: null,
          isQuotaUsedUp: false,
        };
        const report = autoReport(memory, { ...before, error: messageOf(error), onAir: [] }, t);
        result = { ...before, auto: report, checkedAt: now };
      }
    }
    notices.follow(result);
  }

  /** Asking more often would change nothing. */
  function isStuck(age: number, auto: boolean) {
    if (age < EARLY_MS) return false;
    if (!result?.receiving) return true;
    const { waiting, live } = result;
    return (
      (!auto && waiting.length > 0) ||
      waiting.some(({ id }) => (memory.tries.get(id)?.count ?? 0) >= RETRY_TRIES) ||
      Boolean(result.auto?.error) ||
      (!live && age > STUCK_AFTER_MS)
    );
  }
  function pace(age: number, auto: boolean) {
    if (result?.live) return PACE.live;
    if (isStuck(age, auto)) return PACE.stuck;
    if (result && !result.receiving) return PACE.usual;
    return auto && age < EARLY_MS ? PACE.act : PACE.usual;
  }

  /** The streamer may have pressed Go live elsewhere. */
  async function lookAtPages(now: number) {
    const ids = (result?.waiting ?? []).map(({ id }) => id).filter(id => !doubted.has(id));
    if (ids.length === 0 || now - pagesAt < PACE.usual) return;
    pagesAt = now;
    const pages = await Promise.all(
      ids.slice(0, PAGES_AT_ONCE).map(async id => ((await pageOf(id).catch(() => null))?.live ? id : [])),
    );
    const live = pages.flat();
    if (live.length === 0) return;
    for (const id of live) doubted.add(id);
    console.log("[relay] YouTube's page says the broadcast is live now: looking at it");
    checkedAt = 0;
  }

  /** `endsItself`: YouTube is left to end those that have Auto-stop. */
  async function end({ endsItself = false } = {}) {
    ending.set(made.ids().filter(id => !(endsItself && made.hasAutoStop(id))));
    forgetStream(memory, Date.now());
    result = null;
    [offSince, checkedAt, pagesAt, soonAt] = [0, 0, 0, 0];
    doubted.clear();
    notices.settleAll();
    if (ending.isDue()) await ending.run();
  }

  async function tick() {
    const state = await sending();
    const now = Date.now();
    // No news: the count towards the end begins anew once there is some.
    if (state === 'unknown') {
      offSince = 0;
      return;
    }
    if (state === 'off') {
      offSince ||= now;
      if (now - offSince < OVER_MS || busy) return;
      if (memory.since) await run(end);
      else if (ending.isDue()) await run(ending.run);
      return;
    }
    offSince = 0;
    if (!memory.since) {
      memory.since = now;
      ending.set([]);
    }
    const { auto, ...asked } = wished();
    const age = now - memory.since;
    if (busy || age < (auto ? AUTO_GRACE_MS : GRACE_MS)) return;
    // Switched on since the last check.
    if (result && protection()) result.autoStop = null;
    // Whoever wants to be seen by fewer people wants it now, and another title may be one that YouTube takes.
    const isOther = asked.privacy !== privacy || (asked.title !== title && Boolean(result?.auto?.error));
    const isDue = now - checkedAt >= pace(age, auto) || (soonAt > 0 && now >= soonAt) || (auto && isOther);
    if (now >= quotaUntil && isDue) return run(check);
    notices.follow(result);
    if (now >= quotaUntil && isStuck(age, auto)) await lookAtPages(now);
  }

  return {
    start() {
      timer = setInterval(() => guard('relay', 'YouTube', tick), TICK_MS);
    },
    /**
     * The app ends, and the stream from this PC with it: nobody else would end what was made for it, unless it has
     * Auto-stop. That one waits a little, and the app may be open again by then.
     */
    async stop() {
      clearInterval(timer);
      await busy;
      if (memory.since && !onCloud()) await run(() => end({ endsItself: true }));
    },
    /** Another one may be asked for who may watch. */
    settingsSaved: () => guard('relay', 'YouTube', tick),
    nextTitle,
    /** The broadcast that the app has made for this stream, or taken live; null while there is none. */
    broadcast: () => [...memory.started.keys()].at(-1) ?? null,

    /** The Go live button. Fails with a sentence. */
    async goLive(id: string) {
      const youtube = await connect();
      if (!youtube) throw new Error(t('Connect YouTube first.'));
      await youtube.turn(id, 'live').catch(error => {
        if (!(error instanceof YoutubeTrouble && error.isLater)) throw error;
        throw new Error(
          t(
            "YouTube isn't ready to go live yet. Try again in a few seconds, or press Go live in YouTube Studio.",
          ),
        );
      });
      console.log(`[relay] YouTube broadcast ${id}: live (Go live button)`);
      memory.tries.delete(id);
      quotaUntil = 0;
      soonAt = Date.now() + PACE.act;
      if (!result) return;
      result.waiting = result.waiting.filter(one => one.id !== id);
      if (result.auto) result.auto = { ...result.auto, error: '' };
      notices.follow(result);
    },

    /** Null when there is nothing to say. */
    state(): YoutubeLiveState | null {
      if (!result) return null;
      const { waiting, autoStop, auto, checkedAt: at } = result;
      const hasNews = auto && (auto.broadcasts.length > 0 || auto.error || auto.phase === 'starting');
      return waiting.length > 0 || autoStop || hasNews ? { waiting, autoStop, auto, checkedAt: at } : null;
    },
  };
}
export type YoutubeLive = ReturnType<typeof createYoutubeLive>;
