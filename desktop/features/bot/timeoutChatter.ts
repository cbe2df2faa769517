import type { ShownMessage } from '#shared/contract/hub.ts';
import type { TwitchActions } from '../../adapters/index.ts';

interface Deps {
  twitch: Pick<TwitchActions, 'timeoutUser'>;
  /** In the channel of this further account, or the first one. */
  timeoutOnKick(userId: number, seconds: number, reason: string, channelId?: string): Promise<unknown>;
}

/** What the bot's commands need of whichever platform they were written on. */
export const createCrossPlatform = ({ twitch, timeoutOnKick }: Deps) => ({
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
