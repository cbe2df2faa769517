import type { KickStats, ShownMessage } from '#shared/contract/hub.ts';
import type { HubFeatures } from '../features.ts';

const since = (start: number | undefined) => (start ? Math.max(0, Date.now() - start) : 0);

/** What the bot's commands need of whichever platform they were written on. */
export function createCrossPlatform(features: Partial<HubFeatures>, kickStats: () => KickStats) {
  return {
    /** Milliseconds; 0 while offline or unknown. Fails when Twitch can't be asked. */
    async getUptimeMs(platform: string): Promise<number> {
      if (platform === 'twitch')
        return since(Date.parse((await features.twitch?.getStream())?.started_at ?? ''));
      if (platform === 'youtube') return since(features.youtube?.currentChat()?.startedAt);
      const { live, startedAt } = kickStats();
      return platform === 'kick' && live ? since(startedAt) : 0;
    },

    /** False where the platform has no timeouts, or the viewer can't be named to it. */
    async timeoutChatter(platform: string, message: ShownMessage, seconds: number, reason: string) {
      const { twitch, kick } = features;
      if (platform === 'twitch' && twitch) {
        await twitch.timeoutUser(String(message.userName || message.user), seconds, reason);
        return true;
      }
      const userId = Number(message.userId);
      if (platform !== 'kick' || !kick || !userId) return false;
      await kick.timeoutUser(userId, seconds, reason, message.channelId);
      return true;
    },
  };
}
