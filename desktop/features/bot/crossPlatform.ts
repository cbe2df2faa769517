import type { KickStats, ShownMessage } from '#shared/contract/hub.ts';
import type { TwitchActions } from '../../adapters/index.ts';

interface Deps {
  twitch: Pick<TwitchActions, 'getStream' | 'timeoutUser'>;
  /** The live chat that is being read. */
  youtubeChat: () => { startedAt?: number } | null;
  kickStats: () => KickStats;
  /** In the channel of this further account, or the first one. */
  timeoutOnKick(userId: number, seconds: number, reason: string, channelId?: string): Promise<unknown>;
}

const since = (start: number | undefined) => (start ? Math.max(0, Date.now() - start) : 0);

/** What the bot's commands need of whichever platform they were written on. */
export const createCrossPlatform = ({ twitch, youtubeChat, kickStats, timeoutOnKick }: Deps) => ({
  /** Milliseconds; 0 while offline or unknown. Fails when Twitch can't be asked. */
  async getUptimeMs(platform: string): Promise<number> {
    if (platform === 'twitch') return since(Date.parse((await twitch.getStream())?.started_at ?? ''));
    if (platform === 'youtube') return since(youtubeChat()?.startedAt);
    const { live, startedAt } = kickStats();
    return platform === 'kick' && live ? since(startedAt) : 0;
  },

  /** False where the platform has no timeouts, or the viewer can't be named to it. */
  async timeoutChatter(platform: string, message: ShownMessage, seconds: number, reason: string) {
    if (platform === 'twitch') {
      await twitch.timeoutUser(String(message.userName || message.user), seconds, reason);
      return true;
    }
    const userId = Number(message.userId);
    if (platform !== 'kick' || !userId) return false;
    await timeoutOnKick(userId, seconds, reason, message.channelId);
    return true;
  },
});
export type CrossPlatform = ReturnType<typeof createCrossPlatform>;
