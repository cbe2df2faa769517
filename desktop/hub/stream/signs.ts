import type { LiveSource } from '#shared/live.ts';

/** Chat connections drop and recover often: only one that stays down means offline. */
export const BLIP_MS = 120_000;
/** A platform that doesn't say since when was live before the app looked, if it is this soon after it was first heard of. */
export const CATCH_UP_MS = 90_000;
/** An end followed by a start within it is the same stream. */
export const RESUME_GRACE_MS = 3 * 60_000;
/** A chat connection doesn't say whose stream it is. After a longer gap it is another one. */
export const SAME_CHAT_MS = 15 * 60_000;

/** What somebody tells of a stream. */
export interface Sign {
  on: boolean;
  since: number;
  /** When it ended. While it is `on`: until when it was sure, after which nobody looked; 0 while it is sure. */
  endedAt: number;
}

export interface PlatformSign extends Sign {
  source: LiveSource;
  viewerCount: number;
  firstSeenAt: number;
  /** The platform itself says since when. */
  isTold: boolean;
  /** When the platform itself last said that it has no stream; 0 for never. */
  toldOffAt: number;
  /** When it last said that it has one. */
  toldOnAt: number;
  /** As it shows them; empty where it doesn't say. */
  title: string;
  category: string;
  /** Since when it shows them. */
  namedAt: number;
  /** So long it still counts as live, in case its connection comes back. */
  offAt: number;
}

/** OBS, a recorded video, or the simulcast that sends on what comes in. */
export interface SenderSign extends Sign {
  /** The platforms that get it from here. */
  to: readonly string[];
  /** It sends to the simulcast, which alone knows who gets it. */
  isOurs: boolean;
  /** Out of reach: it may well send on. */
  isLost: boolean;
  /** Its line is down, and it tries to come back: nothing of it arrives. */
  isCut: boolean;
  /** It stopped, or was lost, and nobody had stopped it. */
  isBroken: boolean;
  /** It sends from the cloud, whatever becomes of this PC. */
  isInCloud: boolean;
}

export interface LiveReport {
  live?: boolean;
  viewerCount?: number;
  startedAt?: number;
  source?: LiveSource;
  title?: string;
  category?: string;
  /** A drop known to be real, which needs no waiting. */
  confirmed?: boolean;
}

const wholeNumber = (value: unknown) => Math.max(0, Math.floor(Number(value) || 0));

export const isSure = ({ on, endedAt }: Sign) => on && endedAt === 0;
export const isLive = ({ on, offAt }: PlatformSign, now: number) => on || now < offAt;

/** Live as far as anybody can tell now, and not only before nobody looked. */
export const isSurelyLive = (sign: PlatformSign, now: number) =>
  isSure(sign) || (!sign.on && now < sign.offAt && sign.offAt <= sign.endedAt + BLIP_MS);

/** Began before anybody looked, which is no news. */
export function isOldNews({ since, firstSeenAt, isTold, toldOffAt }: PlatformSign, watchedSince: number) {
  // It has begun since then, whatever the PC's clock makes of the platform's.
  if (toldOffAt >= watchedSince) return false;
  if (!isTold) return since <= firstSeenAt + CATCH_UP_MS;
  return since < Math.max(watchedSince, firstSeenAt - CATCH_UP_MS);
}

const unheard = (now: number): PlatformSign => ({
  on: false,
  since: 0,
  endedAt: 0,
  source: 'connector',
  viewerCount: 0,
  title: '',
  category: '',
  namedAt: 0,
  firstSeenAt: now,
  isTold: false,
  toldOffAt: 0,
  toldOnAt: 0,
  offAt: 0,
});

/** A platform after its next report. */
export function heardPlatform(
  known: PlatformSign | undefined,
  report: LiveReport,
  now: number,
): PlatformSign {
  const before = known ?? unheard(now);
  const source = report.source || before.source;
  const sign = {
    ...before,
    source,
    viewerCount: wholeNumber(report.viewerCount ?? before.viewerCount),
    title: report.title || before.title,
    category: report.category || before.category,
  };
  if (sign.title !== before.title || sign.category !== before.category) sign.namedAt = now;
  const wasLive = isLive(before, now);
  // The PC's clock may be behind.
  const startedAt = Math.min(Number(report.startedAt) || 0, now);

  if (report.live) {
    const isOther = source === 'connector' && before.endedAt > 0 && now - before.endedAt > SAME_CHAT_MS;
    const goesOn = wasLive && !isOther && before.since > 0;
    const since = startedAt || (goesOn ? before.since : now);
    const isTold = startedAt > 0 || (goesOn && before.isTold);
    Object.assign(sign, { on: true, since, isTold, endedAt: 0, offAt: 0 });
    if (source === 'stream') sign.toldOnAt = now;
  } else if (report.live === false) {
    if (before.on) Object.assign(sign, { on: false, endedAt: before.endedAt || now, offAt: now + BLIP_MS });
    if (report.confirmed || source === 'stream') sign.offAt = 0;
    if (source === 'stream') sign.toldOffAt = now;
  } else if (wasLive && startedAt) Object.assign(sign, { since: startedAt, isTold: true });

  if (!isLive(sign, now)) sign.viewerCount = 0;
  // The next stream may have another one.
  if (wasLive && !isLive(sign, now)) Object.assign(sign, { title: '', category: '' });
  return sign;
}

export type SenderReport = Pick<SenderSign, 'on'> &
  Partial<Omit<SenderSign, 'on'>> & {
    /** It tells of an end, also of what began before anybody listened. */
    isEnd?: boolean;
  };

const NEVER_SENT: SenderSign = {
  on: false,
  since: 0,
  endedAt: 0,
  to: [],
  isOurs: false,
  isLost: false,
  isCut: false,
  isBroken: false,
  isInCloud: false,
};

/** Who sends, after its next report. */
export function heardSender(known: SenderSign | undefined, report: SenderReport, now: number): SenderSign {
  const before = known ?? NEVER_SENT;
  const { on, since = now, endedAt = now, to = before.to, isOurs = before.isOurs } = report;
  const { isLost = false, isCut = false, isEnd = false, isInCloud = before.isInCloud } = report;
  // OBS counts nothing while its line is down, and anew afterwards. It also counts what was private at first.
  const goesOn = isSure(before) || (before.isLost && (isCut || since <= before.endedAt));
  const begunAt = goesOn ? before.since : since;
  if (on) {
    return { on, since: begunAt, endedAt: 0, to, isOurs, isLost: false, isCut, isBroken: false, isInCloud };
  }
  if (!known && isEnd) return { ...before, to, endedAt };
  // What it sent to stays known: these platforms may not have noticed the end.
  const wasOn = before.on || before.isLost;
  return {
    ...before,
    on,
    isLost: isLost && wasOn,
    isBroken: report.isBroken ?? (before.isBroken || (isLost && wasOn)),
    endedAt: before.endedAt || (before.on ? endedAt : 0),
  };
}
