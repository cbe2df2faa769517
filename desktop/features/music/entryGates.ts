import type { MusicEventKind, MusicEventVars } from '#shared/contract/music.ts';
import type { Roles } from '#shared/roles.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { Requests, Viewer } from './requests.ts';

type Music = Settings['music'];
export type Counts = Pick<
  Requests['counts'],
  'waitingOf' | 'waiting' | 'streamOf' | 'stream' | 'sinceAccepted'
>;
interface Refusal {
  kind: MusicEventKind;
  vars: MusicEventVars;
}

/** Null for whoever may use the commands. */
export function audienceRefusal(audience: string, roles: Roles): MusicEventKind | null {
  const { broadcaster, moderator, vip, subscriber, follower } = roles;
  if (broadcaster) return null;
  const orAbove = subscriber || vip || moderator;
  if (audience === 'followers' && !follower && !orAbove) return 'audienceFollowers';
  if (audience === 'subs_mods' && !orAbove) return 'audienceSubs';
  if (audience === 'mods_only' && !moderator) return 'audienceMods';
  return null;
}

/** Of a song, the part of a second that players leave out included: 5:00.7 passes a limit of 5:00. 0 is no limit. */
export const longestMs = (maxDurationSec: number) =>
  maxDurationSec > 0 ? maxDurationSec * 1000 + 999 : Number.POSITIVE_INFINITY;

/** Each answers undefined while there is room. 0 is no limit. */
export const LIMITS = {
  cooldown({ cooldownMs }: Music, counts: Counts, viewer: Viewer, at?: number): Refusal | undefined {
    const leftMs = cooldownMs - counts.sinceAccepted(viewer, at);
    if (cooldownMs > 0 && leftMs > 0)
      return { kind: 'cooldown', vars: { seconds: Math.ceil(leftMs / 1000) } };
  },
  ownWaiting({ maxQueuePerUser: max }: Music, counts: Counts, viewer: Viewer): Refusal | undefined {
    const count = counts.waitingOf(viewer);
    if (max > 0 && count >= max) return { kind: 'perUserCap', vars: { count, max } };
  },
  waiting({ maxQueueOverall: max }: Music, counts: Counts): Refusal | undefined {
    if (max > 0 && counts.waiting() >= max) return { kind: 'queueFull', vars: { max } };
  },
  ownStream({ maxPerStreamPerUser: max }: Music, counts: Counts, viewer: Viewer): Refusal | undefined {
    const count = counts.streamOf(viewer);
    if (max > 0 && count >= max) return { kind: 'perUserStreamCap', vars: { count, max } };
  },
  stream({ maxPerStreamOverall: max }: Music, counts: Counts): Refusal | undefined {
    if (max > 0 && counts.stream() >= max) return { kind: 'streamCap', vars: { max } };
  },
};

/** The first limit that a viewer has reached who asked at that time, without asking anybody. */
export function limitRefusal(music: Music, counts: Counts, viewer: Viewer, at?: number): Refusal | undefined {
  for (const reached of Object.values(LIMITS)) {
    const refusal = reached(music, counts, viewer, at);
    if (refusal) return refusal;
  }
}
