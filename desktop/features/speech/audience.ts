/*
 * Answers three separate questions about a message: whether its writer belongs to the chosen
 * audience, whether they gave enough to be read regardless of it, and whether the streamer has
 * blocked their name. The functions don't call each other and keep nothing between calls. What
 * TikTok viewers have given is asked of the Gifters that the caller passes in, while bits and
 * Super Chat amounts are read from the message itself.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { itemsOf, own } from '#shared/settings/rules.ts';
import { listedName, listNamesOf, type Named } from '#shared/viewerNames.ts';
import { splitList } from '#shared/wordLists.ts';
import { limitOf, whole } from './typedValues.ts';

/** TikTok's supporters of this stream, and of all time. */
export interface Gifters {
  isTopTiktokGifter(message: ShownMessage, count: number, minCoins: number): boolean;
  hasHistoricalTiktokGiftTotal(message: ShownMessage, minCoins: number): boolean;
}

/** Of an audience that the message's platform has. */
export function isInAudience(message: ShownMessage, audience: string): boolean {
  const { broadcaster, moderator, vip, subscriber, follower } = rolesOf(message);
  // A moderator is no supporter: without another role they pass 'followers' but neither
  // 'subscribers' nor 'vip'.
  const isSupporter = subscriber || vip || broadcaster;
  switch (audience) {
    case 'everyone':
      return true;
    case 'followers':
      return follower || isSupporter || moderator;
    case 'subscribers':
      return isSupporter;
    case 'fansClub':
    case 'topGifter':
      // Here the audience's name has to equal the badge's set_id, so renaming either one shuts
      // these viewers out.
      return broadcaster || itemsOf(message.badges).some(badge => own(badge, 'set_id') === audience);
    case 'vip':
      return vip || broadcaster;
    // An unknown audience admits nobody, not even the broadcaster.
    default:
      return false;
  }
}

/** Whoever paid enough is read whatever the audience. Answers with what, for the log. */
export function bypassOf(message: ShownMessage, rules: ReadAloudRules, gifters: Gifters): string | null {
  switch (message.platform) {
    case 'twitch': {
      const [bits, floor] = [limitOf(message.bits), limitOf(rules.cheerSpeakBits)];
      // A floor of 0 turns the bypass off; without that test, a message with 0 bits would reach
      // it.
      return floor > 0 && bits >= floor ? `cheer-bypass active: ${bits} bits of ${floor}` : null;
    }
    case 'tiktok': {
      // A count of 0 becomes 3, and Math.max below raises a negative one to 1.
      const [count, coins] = [whole(rules.topGifterCount) || 3, limitOf(rules.topGifterMinCoins)];
      if (rules.topGifterSpeak && gifters.isTopTiktokGifter(message, Math.max(1, count), coins)) {
        return `top-gifter bypass active: top ${count} from ${coins} coins`;
      }
      // Zero is raised to 1 here, since historicalGifterSpeak is the switch and not the amount.
      const total = Math.max(1, whole(rules.historicalGifterMinCoins));
      return rules.historicalGifterSpeak && gifters.hasHistoricalTiktokGiftTotal(message, total)
        ? `historical-gifter bypass active: ${total} coins`
        : null;
    }
    case 'youtube': {
      const [usd, floor] = [message.money?.usd ?? 0, limitOf(rules.superchatSpeakUsd)];
      return floor > 0 && usd >= floor ? `superchat-bypass active: $${usd.toFixed(2)} of $${floor}` : null;
    }
    default:
      return null;
  }
}

/** The name by which the streamer wants this viewer never to be read. */
export function blockedName(viewer: Named, blockedUsers: unknown): string | undefined {
  const blocked = splitList(blockedUsers).map(listedName);
  // The answer is the viewer's name as listNamesOf gives it, or undefined if none is listed.
  return listNamesOf(viewer).find(name => blocked.includes(name));
}
