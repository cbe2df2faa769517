import type { KickChat, KickSite } from '../../../connectors/kick/index.ts';
import type { KickChannelInfo } from '../../../connectors/kickAuth/channel.ts';
import type { Hub } from '../../../hub/index.ts';
import { createStatsGuard } from './statsGuard.ts';

const POLL_MS = 30_000;

interface Deps {
  chat: Pick<KickChat, 'currentChannel'>;
  site: Pick<KickSite, 'fetchChannel'>;
  /** What Kick's API says of this channel; null unless the streamer is signed in to it. */
  ownChannel: (name: string) => Promise<KickChannelInfo | null>;
  hub: Pick<Hub, 'audience' | 'live'>;
  retryMs?: number;
}

/** Asks Kick every half minute whether the channel is live, and how many people watch. */
export function createKickViewers({ chat, site, ownChannel, hub, retryMs }: Deps) {
  const statsGuard = createStatsGuard({ name: 'KICK', retryMs });
  let timer: NodeJS.Timeout | undefined;
  let looks = 0;
  let shown = 0;

  async function askSite(channel: string) {
    const { stream } = await site.fetchChannel(channel);
    const { viewers: viewerCount = 0, startedAt = 0, title, categories } = stream ?? {};
    return { live: stream !== null, viewerCount, startedAt, title, category: categories?.[0] };
  }

  async function askApi(channel: string) {
    const found = await ownChannel(channel);
    if (!found) return null;
    const { isLive: live, viewerCount, startedAt, title, category } = found;
    return live ? { live, viewerCount, startedAt, title, category } : { live, viewerCount: 0, startedAt: 0 };
  }

  async function look(channel: string) {
    const turn = ++looks;
    const found = await askSite(channel).catch(async refusal => {
      // The website turns requests away for minutes at a time, which says nothing about the stream.
      const told = await askApi(channel).catch(() => null);
      if (!told) throw refusal;
      return told;
    });
    // The news of a start may have brought a newer answer meanwhile.
    if (turn < shown || chat.currentChannel() !== channel) return;
    shown = turn;
    const { live, viewerCount, startedAt } = found;
    hub.audience.setKick({ channel, live, viewerCount, startedAt, stale: false });
    hub.live.setStream('kick', found);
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
    // The last numbers stay where nobody answers, and who is in the chat is known all the same.
    if (ok) return;
    hub.audience.setKick(stale ? { stale } : {});
    hub.live.noteSilence('kick');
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
