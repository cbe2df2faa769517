import type { KickChat, KickSite } from '../../../connectors/kick/index.ts';
import type { Hub } from '../../../hub/index.ts';
import { createStatsGuard } from './statsGuard.ts';

const POLL_MS = 30_000;

interface Deps {
  chat: Pick<KickChat, 'currentChannel'>;
  site: Pick<KickSite, 'fetchChannel'>;
  hub: Pick<Hub, 'audience' | 'live'>;
  retryMs?: number;
}

/** Asks Kick's website every half minute whether the channel is live, and how many people watch. */
export function createKickViewers({ chat, site, hub, retryMs }: Deps) {
  const statsGuard = createStatsGuard({ name: 'KICK', retryMs });
  let timer: NodeJS.Timeout | undefined;

  async function look(channel: string) {
    const { stream } = await site.fetchChannel(channel);
    if (chat.currentChannel() !== channel) return;
    const live = stream !== null;
    const { viewers: viewerCount = 0, startedAt = 0, title, categories } = stream ?? {};
    hub.audience.setKick({ channel, live, viewerCount, startedAt, stale: false });
    hub.live.setStream('kick', { live, viewerCount, startedAt, title, category: categories?.[0] });
  }

  async function poll() {
    const channel = chat.currentChannel();
    if (!channel) {
      hub.audience.setKick({ channel: null, live: false, viewerCount: 0, startedAt: 0, stale: undefined });
      hub.live.forget('kick');
      hub.live.feedViewerGoal('kick', 0);
      statsGuard.reset();
      return;
    }
    const { ok, stale } = await statsGuard.run(() => look(channel));
    // Kick turns requests away at times: the last numbers stay, and who is in the chat is known all the same.
    if (!ok) hub.audience.setKick(stale ? { stale } : {});
  }

  return {
    poll,
    start() {
      timer ??= setInterval(poll, POLL_MS).unref();
      poll();
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
    },
  };
}
