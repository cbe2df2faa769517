import type { ShownMessage } from '#shared/contract/hub.ts';
import type { MusicEventKind, MusicEventVars } from '#shared/contract/music.ts';
import type { Settings } from '#shared/settings/index.ts';
import { toText } from '#shared/settings/rules.ts';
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

interface Flags {
  isStreamer: boolean;
  isModerator: boolean;
  isSubscriber: boolean;
  isFollower: boolean;
}

/** What a platform's own words make of a viewer. Twitch doesn't say who follows, so there everybody does. */
export function flagsOf(message: ShownMessage): Flags {
  const role = toText(message.role).toLowerCase();
  const isStreamer = role === 'broadcaster';
  const isModerator = isStreamer || message.isModerator === true || role === 'mod';
  const isSubscriber = isStreamer || message.isSubscriber === true || role === 'sub' || role === 'vip';
  const isFollower =
    message.isFollower === true || isSubscriber || isModerator || message.platform === 'twitch';
  return { isStreamer, isModerator, isSubscriber, isFollower };
}

/** Null for whoever may use the commands. */
export function audienceRefusal(audience: string, flags: Flags): MusicEventKind | null {
  const { isStreamer, isModerator, isSubscriber, isFollower } = flags;
  if (isStreamer) return null;
  const orAbove = isSubscriber || isModerator;
  if (audience === 'followers' && !isFollower && !orAbove) return 'audienceFollowers';
  if (audience === 'subs_mods' && !orAbove) return 'audienceSubs';
  if (audience === 'mods_only' && !isModerator) return 'audienceMods';
  return null;
}

/** Each answers undefined while there is room. 0 is no limit. */
export const LIMITS = {
  cooldown({ cooldownMs }: Music, counts: Counts, viewer: Viewer): Refusal | undefined {
    const leftMs = cooldownMs - counts.sinceAccepted(viewer);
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

/** The first limit that a viewer has reached, without asking anybody. */
export function limitRefusal(music: Music, counts: Counts, viewer: Viewer): Refusal | undefined {
  for (const reached of Object.values(LIMITS)) {
    const refusal = reached(music, counts, viewer);
    if (refusal) return refusal;
  }
}
