import type { LiveSource } from '#shared/live.ts';
import { staysOpen } from '#shared/platforms/list.ts';
import { sendersOf, trails } from './fed.ts';
import type { Stream, StreamRecord } from './record.ts';
import { isOldNews, isSure, isSurelyLive, type SenderSign } from './signs.ts';

/** Until then, what OBS sends is still on its way through the simulcast. */
export const ON_ITS_WAY_MS = 10_000;
/** So long it may send on without its link. Its PC may have lost its power, too. */
export const CUT_OFF_MS = 2 * 60 * 60_000;

/** Those that have the stream, as far as anybody can tell. */
const platformsOn = (record: StreamRecord, now: number) =>
  Object.keys(record.platforms).filter(
    id => isSurelyLive(record.platforms[id]!, now) && !trails(record, id, now),
  );

/** It says "live" since a stream that has ended. */
function isLeftOver({ platforms, stream, lastOverAt }: StreamRecord, platform: string) {
  const lastEndAt = stream ? stream.endedAt || stream.after : lastOverAt;
  return staysOpen(platform) && platforms[platform]!.since < lastEndAt;
}

/** What runs there began before anybody looked, which is no news. */
export function wasFound(record: StreamRecord, platform: string) {
  const { platforms, senders, stream, watchedSince } = record;
  const isFeeder = (sender: SenderSign) => isSure(sender) && sender.to.includes(platform);
  const feeder = isLeftOver(record, platform) ? sendersOf(senders).find(isFeeder) : undefined;
  if (!feeder) return isOldNews(platforms[platform]!, watchedSince);
  // After a restart, what sends from this PC begins anew, and the stream goes on.
  return (stream?.endedAt === 0 ? stream.startedAt : feeder.since) < watchedSince;
}

export interface Run {
  by: Stream['by'];
  since: number;
  isOld: boolean;
  /** It doesn't say which stream it stands for. */
  isVague?: boolean;
}

/** A stream that runs goes on while a platform is connected to anew. */
const goesOn = ({ stream }: StreamRecord) => stream?.endedAt === 0 && stream.wasTaken;
const mayBeSeen = (record: StreamRecord) => !record.isPrivate && (record.isTaken || goesOn(record));

/** Viewers have what OBS sends, although nobody else says so. */
function isObsSeen(record: StreamRecord, now: number) {
  const { senders, isPrivate, stream, watchedSince } = record;
  const { obs, simulcast } = senders;
  if (!obs?.isOurs) return true;
  // Once it has come in, the simulcast knows better since when.
  const isIn = simulcast !== undefined && isSure(simulcast);
  if (!obs.isCut) {
    const isOnItsWay = !goesOn(record) && now - Math.max(obs.since, watchedSince) < ON_ITS_WAY_MS;
    return !isIn && !isOnItsWay && mayBeSeen(record);
  }
  // The stream that ran comes back with OBS's line.
  const wasIn = !simulcast || (simulcast.to.length > 0 && (isIn || simulcast.endedAt >= obs.since));
  return !isPrivate && wasIn && !!stream && !stream.isOver && obs.since <= (stream.endedAt || now);
}

/** All that say that viewers have a stream now, the surest first. */
export function runsNow(record: StreamRecord, now: number): Run[] {
  const { platforms, senders, isTaken, stream, watchedSince } = record;
  const { event, obs, video, simulcast } = senders;
  function runsThere(by: Run['by'], isWanted: (source: LiveSource) => boolean): Run[] {
    const live = platformsOn(record, now).filter(id => isWanted(platforms[id]!.source));
    return live.map(id => {
      const isVague = isLeftOver(record, id);
      return {
        by,
        since: isVague ? now : platforms[id]!.since,
        isOld: wasFound(record, id),
        isVague: isVague || by === 'chat',
      };
    });
  }
  const runs = (by: Run['by'], sign: SenderSign | undefined, isPublic: boolean): Run[] =>
    sign && isSure(sign) && isPublic ? [{ by, since: sign.since, isOld: sign.since < watchedSince }] : [];
  const isPublic = mayBeSeen(record);
  const endedAt = stream?.isOver ? 0 : stream?.endedAt;
  /** Nothing of it arrives: it keeps the stream that runs, and says nothing of its start. */
  const keeping = (sign: SenderSign | undefined) => sign && { ...sign, since: endedAt || now };
  /** Its link is gone, and no platform had the stream that could tell of an end. */
  const isCutOff = obs?.isLost && stream?.by === 'obs' && Object.keys(stream.platforms).length === 0;
  const maySendOn =
    isCutOff && stream.endedAt === 0 && now - obs.endedAt < CUT_OFF_MS && (isPublic || !obs.isOurs);
  return [
    ...runsThere('platform', source => source === 'stream'),
    ...runs('event', event, event?.to.some(id => !trails(record, id, now)) === true),
    ...runs('simulcast', isTaken ? simulcast : keeping(simulcast), isPublic),
    ...runs('obs', obs?.isCut ? keeping(obs) : obs, isObsSeen(record, now)),
    ...runs('video', video, isPublic),
    ...(maySendOn ? [{ by: 'obs', since: obs.since, isOld: false } as const] : []),
    ...runsThere('chat', source => source !== 'stream'),
  ];
}
