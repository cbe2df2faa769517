import { type EventClass, streamEvent } from './events.ts';
import { hasMembers, isTipService } from './platforms/list.ts';

const KINDS = {
  follow: 'follow',
  sub: 'sub',
  resub: 'sub',
  sub_gift_received: 'sub',
  gift_sub: 'gift_sub',
  virtual_gift: 'gift',
  cheer: 'cheer',
  tip: 'tip',
  superchat: 'superchat',
  raid: 'raid',
  reward: 'reward',
  like: 'like',
  share: 'share',
  join: 'join',
  clip: 'clip',
  live: 'live',
  stream_online: 'stream_online',
  stream_offline: 'stream_offline',
  ad_break: 'ad_break',
  moderation: 'mod_delete',
  other: 'other',
} as const satisfies Record<EventClass, string>;

/** Where subscribers are members, each has words of its own. */
const OF_MEMBERS = {
  sub: 'member',
  resub: 'member_milestone',
  sub_gift_received: 'gift_received',
} as const satisfies Partial<Record<EventClass, string>>;

/**
 * What viewers and streamers call an event: words, sounds and saved switches go by it. A table of all kinds compiles once
 * it knows a new one. "kofi_tip" came by Ko-fi itself, and "other" goes by the `type` that only its platform knows.
 */
export type ShownKind =
  (typeof KINDS)[EventClass] | (typeof OF_MEMBERS)[keyof typeof OF_MEMBERS] | 'kofi_tip';

export interface Shown {
  platform: string;
  eventClass?: string;
  /** Of a tip: the service, where it wasn't Ko-fi itself. */
  provider?: unknown;
}

export function shownKind({ eventClass: told, platform, provider }: Shown): ShownKind {
  const { eventClass } = streamEvent({ eventClass: told });
  if (eventClass === 'tip' && isTipService(platform) && !provider) return 'kofi_tip';
  const isOfMembers = hasMembers(platform) && Object.hasOwn(OF_MEMBERS, eventClass);
  return isOfMembers ? OF_MEMBERS[eventClass as keyof typeof OF_MEMBERS] : KINDS[eventClass];
}

/** What happens to the stream itself, or asks for no thanks. */
const NO_SUPPORT: readonly ShownKind[] = [
  ...(['gift_received', 'share', 'like', 'join', 'clip', 'other'] as const),
  ...(['live', 'stream_online', 'stream_offline', 'ad_break', 'mod_delete'] as const),
];
/** The streamer may want to thank for it. */
export const isSupport = (event: Shown) => !NO_SUPPORT.includes(shownKind(event));
