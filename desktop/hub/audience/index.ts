import type { KickStats, ShownMessage, TwitchStats } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { rolesOf } from '#shared/roles.ts';
import { throttle } from '../../lib/throttle.ts';
import { isReal } from '../chat/road.ts';
import { createEarlySupport } from '../earlySupport.ts';
import { createPresence } from './presence.ts';
import { createSupporters } from './supporters.ts';

const HEARTBEAT_MS = 15_000;

interface Deps {
  broadcast: Broadcast;
  likesTtlMs: number;
  /** Viewers have the stream. */
  isOnAir: () => boolean;
  /** What is counted for one stream counts it already. */
  isCounted: () => boolean;
}

/** Who watches, likes and gives during the running stream. A restart starts every table empty. */
export function createAudience({ broadcast, likesTtlMs, isOnAir, isCounted }: Deps) {
  const supporters = createSupporters({ broadcast, likesTtlMs, isOnAir });
  const early = createEarlySupport(isCounted);
  const kickChatters = createPresence();
  let heartbeat: NodeJS.Timeout | undefined;
  let kick: KickStats = {
    chatters: [],
    chattersTotal: 0,
    viewerCount: 0,
    live: false,
    channel: null,
    startedAt: 0,
    serverNow: Date.now(),
  };
  let twitch: TwitchStats = {
    chatters: [],
    chattersTotal: 0,
    viewerCount: 0,
    live: false,
    serverNow: Date.now(),
  };

  function sendKick() {
    const chatters = kickChatters.list();
    kick = { ...kick, chatters, chattersTotal: chatters.length, serverNow: Date.now() };
    broadcast('kickStats', { stats: kick });
  }

  // One for each line of a busy chat would cost more than the chat itself.
  const kickNews = throttle(sendKick, kickChatters.frameGap);

  function count(message: ShownMessage) {
    if (isReal(message)) early.note(message);
    else if (isOnAir()) return;
    add(message);
  }
  function add(message: ShownMessage) {
    const { platform } = message;
    if (message.kind !== 'event') {
      if (platform === 'tiktok') supporters.chat(message);
      // The bot posts there as the streamer, who watches nobody.
      if (platform === 'kick' && !rolesOf(message).broadcaster) {
        kickChatters.touch(message);
        kickNews.call();
      }
      return;
    }
    switch (`${platform} ${message.type}`) {
      case 'tiktok like':
        return supporters.like(message);
      case 'tiktok join':
        return supporters.join(message);
      case 'tiktok gift':
      case 'twitch gift':
      case 'kick gift':
      case 'youtube gift':
      case 'youtube virtual_gift':
        return supporters.gift(message);
      case 'youtube superchat':
        // Even the smallest sticker ranks.
        return supporters.gift(message, Math.max(1, Math.round(message.money?.usd ?? 0)));
    }
  }

  return {
    count,
    /** `since`: what came later is its own. */
    beginStream(since: number) {
      supporters.beginStream();
      for (const event of early.since(since)) add(event);
    },
    supporters,
    kick: () => kick,
    /** What the Kick poll found; the chatters come from the chat. */
    setKick(found: Partial<Omit<KickStats, 'chatters' | 'chattersTotal' | 'serverNow'>>) {
      if (found.channel === null) kickChatters.clear();
      kick = { ...kick, ...found };
      sendKick();
    },
    twitch: () => twitch,
    setTwitch(found: TwitchStats) {
      twitch = found;
      broadcast('twitchStats', { stats: twitch });
    },
    start() {
      heartbeat ??= setInterval(supporters.send, HEARTBEAT_MS);
    },
    stop() {
      clearInterval(heartbeat);
      heartbeat = undefined;
      kickNews.cancel();
      supporters.stop();
    },
  };
}
export type Audience = ReturnType<typeof createAudience>;
