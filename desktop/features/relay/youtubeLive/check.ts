import type { Words } from '#shared/amountWords.ts';
import type { YoutubeLiveState } from '#shared/contract/youtubeLive.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { withoutRecorded } from '#shared/relay/recordedTitle.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { type Broadcast, PRIVACY, type YoutubeCalls, YoutubeTrouble } from './calls.ts';
import type { Memory } from './memory.ts';
import { autoReport, isMoreOpen } from './report.ts';

/** YouTube's own Auto-start gets so long. */
const AUTOSTART_MS = 20_000;
const RETRY_MS = 20_000;
const RETRY_MAX_MS = 300_000;
export const RETRY_TRIES = 6;
const ANOTHER_DAY_MS = 3 * 60 * 60_000;

const NOT_READY = msg("YouTube still isn't ready to go live. Press Go live here or in YouTube Studio.");

export interface YoutubeWishes {
  /** The app makes, starts and ends broadcasts by itself. */
  auto: boolean;
  privacy: string;
  /** Of those that it makes. Empty: as the last one was called. */
  title: string;
}

export interface CheckResult extends YoutubeLiveState {
  receiving: boolean;
  /** Every key that gets a picture shows it to viewers. */
  live: boolean;
  isQuotaUsedUp: boolean;
}

interface Deps {
  youtube: YoutubeCalls;
  memory: Memory;
  wishes: YoutubeWishes;
  /** Disconnect protection is on. */
  protection: boolean;
  viewerWords: Pick<Words, 't'>;
  t: Translate;
}

const say = (id: string, what: string) => console.log(`[relay] YouTube broadcast ${id}: ${what}`);

/** Makes it at least as private as the streamer asked, never more open. */
async function keepPrivate({ youtube, memory, wishes, t }: Deps, broadcast: Broadcast) {
  const { id, title, privacy } = broadcast;
  const asked = wishes.privacy;
  const note = memory.privacy.get(id) ?? { title, asked, now: privacy, first: privacy, tried: '', error: '' };
  memory.privacy.set(id, note);
  Object.assign(note, { asked, now: privacy });
  if (!PRIVACY.includes(privacy) || !isMoreOpen(privacy, asked) || note.tried === asked) return;
  note.tried = asked;
  try {
    note.now = await youtube.setPrivacy(broadcast, asked);
    note.error = isMoreOpen(note.now, asked) ? t('YouTube kept it {privacy}', { privacy: note.now }) : '';
    if (!note.error) say(id, `made ${note.now} (was ${privacy})`);
  } catch (error) {
    note.error = messageOf(error);
    if (error instanceof YoutubeTrouble && error.isLater) note.tried = '';
  }
}

/** Answers whether it is live now. Fails when it will not be by itself. */
async function takeLive({ youtube, memory, t }: Deps, { id, autoStart }: Broadcast, now: number) {
  const tried = memory.tries.get(id)?.count ?? 0;
  let why = "not live yet, waiting for YouTube's Auto-start";
  // YouTube refuses to start one that starts by itself.
  if (!autoStart) {
    try {
      await youtube.turn(id, 'live');
      say(id, `live${tried ? ` (after ${tried} refused tries)` : ''}`);
      memory.tries.delete(id);
      return true;
    } catch (error) {
      if (!(error instanceof YoutubeTrouble && error.isLater)) throw error;
      why = `YouTube refused to go live (${error.cause})`;
    }
  }
  const count = tried + 1;
  const wait = Math.min(RETRY_MAX_MS, RETRY_MS * 2 ** (count - 1));
  memory.tries.set(id, { count, nextAt: now + wait, lastAt: now });
  say(id, `${why}, ${count} of ${RETRY_TRIES}`);
  if (count >= RETRY_TRIES) throw new Error(t(NOT_READY));
  return false;
}

/** For a key that YouTube gets a picture on, and has nothing to show it in. */
async function make(
  { youtube, memory, wishes, protection, viewerWords }: Deps,
  streamId: string,
  now: number,
) {
  if (memory.lastOne === undefined) {
    const finished = await youtube.list('completed').catch(() => []);
    memory.lastOne = finished.toSorted((a, b) => (a.endedAt < b.endedAt ? 1 : -1))[0] ?? null;
  }
  const { title = '', description = '' } = memory.lastOne ?? {};
  const made = await youtube.create({
    title: wishes.title || withoutRecorded(title) || viewerWords.t('Live stream'),
    description,
    privacy: wishes.privacy,
    // With protection YouTube sees no drop, so this ends it only when the stream is over.
    autoStop: protection,
  });
  memory.started.set(made.id, {
    created: true,
    title: made.title,
    privacy: made.privacy || wishes.privacy,
    asked: wishes.privacy,
    boundAt: now,
    wasLive: false,
  });
  memory.made.add(made.id, made.title, protection);
  say(made.id, `made (${wishes.privacy}, Auto-stop ${protection ? 'on' : 'off'})`);
  const known = { id: made.id, isBound: false };
  memory.madeFor.set(streamId, known);
  return known;
}

/**
 * Makes a broadcast for the key, once, which Auto-start takes live. A plain no stands until there is another title; what
 * fails on YouTube's side, or on the way there, is tried again. Answers what is wrong, or "".
 */
async function createFor(deps: Deps, streamId: string, now: number, onFail: (reason: unknown) => void) {
  const { youtube, memory, wishes } = deps;
  const { title } = wishes;
  const before = memory.refused.get(streamId);
  if (before?.title === title && now < before.nextAt) return before.error;
  try {
    const made = memory.madeFor.get(streamId) ?? (await make(deps, streamId, now));
    if (!made.isBound) await youtube.bind(made.id, streamId);
    made.isBound = true;
    memory.refused.delete(streamId);
    return '';
  } catch (reason) {
    onFail(reason);
    const isPassing = !(reason instanceof YoutubeTrouble) || reason.isLater || reason.isQuota;
    const count = before?.title === title ? before.count + 1 : 0;
    const nextAt = isPassing ? now + Math.min(RETRY_MAX_MS, RETRY_MS * 2 ** count) : Number.POSITIVE_INFINITY;
    const error = messageOf(reason);
    memory.refused.set(streamId, { error, title, count, nextAt });
    return error;
  }
}

/** Looks at what YouTube does with the stream, and helps where the streamer wants that. */
export async function checkYoutube(deps: Deps): Promise<CheckResult> {
  const { youtube, memory, wishes, protection, t } = deps;
  const now = Date.now();
  const keys = await youtube.receivingKeys();
  const byId = new Map<string, Broadcast>();
  for (const which of keys.length > 0 ? ['active', 'upcoming'] : []) {
    for (const one of await youtube.list(which)) byId.set(one.id, one);
  }
  const dueIn = ({ dueAt }: Broadcast) => (dueAt ? dueAt - now : 0);
  const bound = [...byId.values()]
    .filter(one => keys.includes(one.streamId) && !one.isOver)
    // What is scheduled for another day has nothing to do with this stream.
    .filter(one => one.isLive || dueIn(one) <= ANOTHER_DAY_MS)
    .sort((a, b) => Math.abs(dueIn(a)) - Math.abs(dueIn(b)));
  if (wishes.auto) for (const one of bound) await keepPrivate(deps, one);

  const waiting: Broadcast[] = [];
  let error = '';
  let isQuotaUsedUp = false;
  const fail = (reason: unknown) => {
    error = messageOf(reason);
    isQuotaUsedUp ||= reason instanceof YoutubeTrouble && reason.isQuota;
  };

  /** Answers whether viewers see what comes in on this key. */
  async function serve(key: string) {
    const [first, ...others] = bound.filter(one => one.streamId === key);
    if ([first, ...others].some(one => one?.isLive)) return true;
    if (!wishes.auto) {
      if (first) waiting.push(first, ...others);
      return false;
    }
    if (!first) {
      error = (await createFor(deps, key, now, fail)) || error;
      return false;
    }
    const tries = memory.tries.get(first.id);
    const isGivenUp = (tries?.count ?? 0) >= RETRY_TRIES;
    const readyAt = (memory.started.get(first.id)?.boundAt || memory.since) + AUTOSTART_MS;
    try {
      if (isGivenUp) throw new Error(t(NOT_READY));
      if (now < readyAt || now < (tries?.nextAt ?? 0)) return false;
      const { id, title, privacy } = first;
      const known = memory.started.get(id);
      const created = memory.made.has(id);
      const asked = wishes.privacy;
      if (!known) memory.started.set(id, { created, title, privacy, asked, boundAt: 0, wasLive: false });
      const isLive = await takeLive(deps, first, now);
      if (isLive) memory.started.get(id)!.wasLive = true;
      return isLive;
    } catch (reason) {
      fail(reason);
      waiting.push(first);
      return false;
    }
  }

  let live = keys.length > 0;
  for (const key of keys) if (!(await serve(key))) live = false;

  const onAir = bound.filter(({ isLive }) => isLive);
  for (const { id, title, privacy } of onAir) {
    if (memory.made.has(id) && !memory.started.has(id)) {
      const asked = wishes.privacy;
      memory.started.set(id, { created: true, title, privacy, asked, boundAt: 0, wasLive: true });
    }
    const known = memory.started.get(id);
    if (known) known.wasLive = true;
  }
  const autoStop = (!protection && onAir.find(one => one.autoStop)) || null;
  const receiving = keys.length > 0;
  return {
    receiving,
    live,
    isQuotaUsedUp,
    waiting: waiting.map(({ id, title, lifeCycle, autoStart }) => ({ id, title, lifeCycle, autoStart })),
    autoStop: autoStop && { id: autoStop.id, title: autoStop.title },
    auto: wishes.auto ? autoReport(memory, { receiving, live, error, onAir }, t) : null,
    checkedAt: now,
  };
}
