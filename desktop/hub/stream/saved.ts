import { isList, isNumber, isObject, membersOf, own } from '#shared/settings/rules.ts';
import { byClock } from './byClock.ts';
import { fedNow } from './fed.ts';
import { NO_STREAM, type Stream, type StreamRecord } from './record.ts';
import { isSure, RESUME_GRACE_MS } from './signs.ts';

/** Older versions noted less. */
export interface SavedRecord extends Partial<Pick<StreamRecord, 'senders' | 'fedAt'>> {
  stream: Omit<Stream, 'sessionAt' | 'countedAt' | 'brokeOff' | 'wasTaken'> &
    Partial<Pick<Stream, 'sessionAt' | 'countedAt' | 'brokeOff' | 'wasTaken'>>;
  confirmedAt?: number;
  /** False where the app was killed. */
  isClosed?: boolean;
}
/** Null before the first stream. `before`: what the last run left, whose stream stays known until another one begins. */
export function savedRecord(
  { stream, senders, fedAt, at }: StreamRecord,
  isClosed: boolean,
  before: SavedRecord | null = null,
): SavedRecord | null {
  const last = stream ?? before?.stream;
  return last ? { stream: last, senders, fedAt, confirmedAt: at, isClosed } : null;
}

/** Whoever reads an odd part would fail over it, at each start. */
export function readSaved(found: unknown): SavedRecord | null {
  const stream = own(found, 'stream');
  const times = ['id', 'startedAt', 'endedAt'].map(name => own(stream, name));
  if (!times.every(isNumber) || times[0] === 0) return null;
  const soundOnes = (part: unknown, isSound: (one: unknown) => boolean) =>
    Object.fromEntries(Object.entries(membersOf(part)).filter(([, one]) => isSound(one)));
  return {
    ...membersOf(found),
    stream: { ...membersOf(stream), platforms: soundOnes(own(stream, 'platforms'), isObject) },
    senders: soundOnes(own(found, 'senders'), one => isList(own(one, 'to'))),
    fedAt: soundOnes(own(found, 'fedAt'), isNumber),
  } as unknown as SavedRecord;
}

/** Until they are heard of, they may well send on. */
function outOfReach({ event: _, ...senders }: StreamRecord['senders'], confirmedAt: number) {
  const lost = Object.entries(senders).map(([name, sign]) => {
    return [name, isSure(sign) ? { ...sign, on: false, isLost: true, endedAt: confirmedAt } : sign];
  });
  return Object.fromEntries(lost) as StreamRecord['senders'];
}

/**
 * After a crash: whoever still has the same stream goes on with it. Else it ended when it was last confirmed.
 * `bootedAt`: when this PC was started.
 */
export function afterRestart(before: SavedRecord | null, now: number, bootedAt = 0): StreamRecord {
  if (!before) return NO_STREAM;
  const { stream: saved, confirmedAt = 0, senders = {}, fedAt = {} } = byClock(before, now);
  for (const id of fedNow(senders)) fedAt[id] = confirmedAt;
  const known = { ...NO_STREAM, senders: outOfReach(senders, confirmedAt), fedAt };
  const { startedAt } = saved;
  if (saved.isOver) return { ...known, lastOverAt: saved.endedAt };
  const endedAt = saved.endedAt || Math.max(Math.min(confirmedAt, now), startedAt);
  // What sent it from this PC went down together with the app.
  const hasSentFromHere = senders.simulcast?.on === true && !senders.simulcast.isInCloud;
  const isCrash = before.isClosed === false && (hasSentFromHere || bootedAt > confirmedAt);
  const stream = {
    sessionAt: startedAt,
    countedAt: startedAt,
    wasTaken: false,
    ...saved,
    brokeOff: saved.endedAt ? saved.brokeOff === true : isCrash,
    // An end that was seen stands as soon as it would have without the restart.
    endedAt,
    overAt: saved.endedAt ? saved.overAt : now + RESUME_GRACE_MS,
  };
  return { ...known, phase: 'ended', stream };
}

/** After a longer time, silence says nothing of the stream that was. */
const TRUSTED_FOR_MS = 10 * 60_000;

/** When a platform's stream began that ran as the app was closed, a moment ago; else 0. */
export function leftRunning(before: SavedRecord | null, platform: string, now: number): number {
  const { stream, confirmedAt = 0 } = before ?? {};
  const had = stream?.endedAt === 0 ? stream.platforms[platform] : undefined;
  return had?.endedAt === 0 && Math.abs(now - confirmedAt) < TRUSTED_FOR_MS ? had.startedAt : 0;
}
