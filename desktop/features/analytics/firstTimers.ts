import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { entryOf } from '../../lib/maps.ts';
import { senderOf } from './viewers/row.ts';

/** Far more viewers than any stream has: names made up by the thousand must not fill the memory. */
const SEEN_MAX = 50_000;
const DAY_MS = 24 * 60 * 60 * 1000;

interface Deps {
  /** Has never written on any stream. `viewer`: the id, or the name where there is none. */
  isNewcomer(platform: string, viewer: string, name: string): boolean;
  /** When the app first saw anybody there; 0 while it hasn't. */
  knownSince(platform: string): number;
  isBot(message: ShownMessage): boolean;
  /** Has points or watch time, which the streamer's other PCs may have counted. */
  isRegular(message: ShownMessage): boolean;
}

/** Who has earned a badge was here before the app was. */
function isKnownHere(message: ShownMessage) {
  const { moderator, vip, subscriber } = rolesOf(message);
  return moderator || vip || subscriber;
}

/**
 * Marks a viewer's first line ever: the one rule for who is new. Each viewer is judged once, since platforms may name
 * them in another way later.
 */
export function createFirstTimers({ isNewcomer, knownSince, isBot, isRegular }: Deps) {
  const seen = new Set<string>();
  /** By platform. */
  const since = new Map<string, number>();

  /** Who followed long before the app came may have written, too: on its first evening, all regulars would be new. */
  function followedBefore({ platform, followedAt }: ShownMessage) {
    const followed = toNumber(followedAt) || 0;
    const from = entryOf(since, platform, () => knownSince(platform) || Date.now());
    return followed > 0 && followed < from - DAY_MS;
  }

  function isNewHere(viewer: string) {
    if (seen.has(viewer)) return false;
    seen.add(viewer);
    if (seen.size > SEEN_MAX) seen.delete(seen.values().next().value!);
    return true;
  }

  return function tagFirstTimer(message: ShownMessage) {
    const { id, user } = senderOf(message);
    const viewer = id || user;
    if (message.kind === 'event' || message.simulated || !viewer) return;
    if (!isNewHere(`${message.platform}:${viewer}`.toLowerCase())) return;
    if (isBot(message) || !isNewcomer(message.platform, viewer, user)) return;
    // The log says so too: all lists of newcomers go by it.
    message.firstTimeChatter = !isKnownHere(message) && !followedBefore(message) && !isRegular(message);
  };
}
