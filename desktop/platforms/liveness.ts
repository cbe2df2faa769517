import type { LiveSnapshot, LiveSource, PlatformLive, ViewerTotal } from '#shared/live.ts';
import { entryOf } from '../lib/maps.ts';

/** A platform that is live this soon after it was first heard of was live before the app looked. */
const GRACE_MS = 90_000;
/** One connection dropping and coming back must not end the stream. */
const END_DELAY_MS = 180_000;
/** Chat connections drop and recover often: only one that stays down means offline. */
const BLIP_MS = 120_000;

export interface LiveReport {
  live?: boolean;
  viewerCount?: number;
  startedAt?: number;
  source?: LiveSource;
  /** A drop known to be real, which needs no waiting. */
  confirmed?: boolean;
}

interface Hooks {
  onLive: (platform: string) => void;
  onOffline: (platform: string) => void;
  /** The stream as a whole. */
  onSession: (edge: 'start' | 'end') => void;
  onChange: () => void;
}

interface Known extends PlatformLive {
  firstSeenAt: number;
  dropTimer: NodeJS.Timeout | null;
}

const wholeNumber = (value: unknown) => Math.max(0, Math.floor(Number(value) || 0));

/** The one place that knows whether each channel, and the stream as a whole, is live. */
export function createLiveness({ onLive, onOffline, onSession, onChange }: Hooks) {
  const platforms = new Map<string, Known>();
  const session = { active: false, startedAt: 0 };
  let endTimer: NodeJS.Timeout | null = null;

  const anyLive = () => [...platforms.values()].some(({ live }) => live);

  const known = (platform: string) =>
    entryOf<string, Known>(platforms, platform, () => ({
      live: false,
      viewerCount: 0,
      startedAt: 0,
      source: 'connector',
      firstSeenAt: Date.now(),
      dropTimer: null,
    }));

  function stopDropTimer(record: Known) {
    if (record.dropTimer) clearTimeout(record.dropTimer);
    record.dropTimer = null;
  }

  function stopEndTimer() {
    if (endTimer) clearTimeout(endTimer);
    endTimer = null;
  }

  function endSession() {
    endTimer = null;
    if (anyLive() || !session.active) return;
    session.active = false;
    onSession('end');
    onChange();
  }

  function judgeSession(catchingUp: boolean) {
    if (!anyLive()) {
      if (session.active) endTimer ??= setTimeout(endSession, END_DELAY_MS);
      return;
    }
    stopEndTimer();
    if (session.active) return;
    session.active = true;
    session.startedAt = Date.now();
    if (!catchingUp) onSession('start');
  }

  /** True when the report's "not live" has to prove itself first. */
  function holdDrop(platform: string, record: Known, { live, confirmed }: LiveReport) {
    if (live !== false || confirmed || !record.live || record.source !== 'connector') return false;
    record.dropTimer ??= setTimeout(() => {
      record.dropTimer = null;
      if (platforms.get(platform) === record && record.live) set(platform, { live: false, confirmed: true });
    }, BLIP_MS);
    return true;
  }

  function set(platform: string, report: LiveReport) {
    if (!platform) return;
    const record = known(platform);
    const wasLive = record.live;
    const { live, viewerCount, startedAt, source } = record;

    record.source = report.source || source;
    if (report.live) stopDropTimer(record);
    if (report.live !== undefined && !holdDrop(platform, record, report)) record.live = Boolean(report.live);
    if (report.viewerCount !== undefined) record.viewerCount = wholeNumber(report.viewerCount);
    if (report.startedAt !== undefined) record.startedAt = Number(report.startedAt) || 0;
    if (!record.live) record.viewerCount = 0;
    const changed =
      record.source !== source ||
      record.live !== live ||
      record.viewerCount !== viewerCount ||
      record.startedAt !== startedAt;

    if (!wasLive && record.live) {
      record.startedAt ||= Date.now();
      const catchingUp = Date.now() - record.firstSeenAt <= GRACE_MS;
      judgeSession(catchingUp);
      if (!catchingUp) onLive(platform);
    } else if (wasLive && !record.live) {
      stopDropTimer(record);
      record.startedAt = 0;
      onOffline(platform);
      judgeSession(false);
    }
    if (changed) onChange();
  }

  return {
    set,
    /** A platform that was switched off: switched on again, it is judged afresh. */
    forget(platform: string) {
      const record = platforms.get(platform);
      if (!record) return;
      stopDropTimer(record);
      platforms.delete(platform);
      if (record.live) judgeSession(false);
      onChange();
    },
    snapshot: (): LiveSnapshot => ({
      platforms: Object.fromEntries(
        [...platforms].map(([id, { live, viewerCount, startedAt, source }]) => [
          id,
          { live, viewerCount, startedAt: live ? startedAt : 0, source },
        ]),
      ),
      session: { active: session.active, startedAt: session.active ? session.startedAt : 0 },
    }),
    /** A platform counts unless the map holds false for it. */
    totalViewers(included: Record<string, boolean | undefined> = {}): ViewerTotal {
      const sources = [...platforms]
        .filter(([id, { live }]) => live && included[id] !== false)
        .map(([platform, { viewerCount }]) => ({ platform, viewerCount }));
      return { total: sources.reduce((sum, { viewerCount }) => sum + viewerCount, 0), sources };
    },
    isLive: (platform: string) => platforms.get(platform)?.live ?? false,
    anyLive,
    /** Stops the timers; what is known stays. */
    dispose() {
      stopEndTimer();
      for (const record of platforms.values()) stopDropTimer(record);
    },
  };
}
