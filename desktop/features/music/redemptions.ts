import type { Settings } from '#shared/settings/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Store } from '../../store/index.ts';

type Music = Settings['music'];

const refundIf = (wanted: boolean) => (wanted ? 'CANCELED' : null);

/** How a request ended, and what that makes of its redemption. Null leaves it in Twitch's queue, for the streamer. */
const STATUS = {
  played: () => 'FULFILLED',
  failed: ({ redeemRefundOnFailure }: Music) => refundIf(redeemRefundOnFailure),
  revoked: ({ redeemRefundOnRevoke }: Music) => refundIf(redeemRefundOnRevoke),
  /** It had its time on air. */
  skipped: ({ redeemRefundOnSkip }: Music) => refundIf(redeemRefundOnSkip) ?? 'FULFILLED',
  /** By the streamer, in Spotify itself. */
  skippedInSpotify: () => 'CANCELED',
};

interface Deps {
  store: Pick<Store, 'settings'>;
  updateStatus(redemption: { redemptionId: string; rewardId: string; status: string }): Promise<unknown>;
}

/** Gives points back, or keeps them. Twitch allows it once, and only for a reward that this app made. */
export const createSettle =
  ({ store, updateStatus }: Deps) =>
  async (
    { redemptionId, rewardId }: { redemptionId: string; rewardId: string },
    ending: keyof typeof STATUS,
  ) => {
    const { music } = store.settings;
    if (!redemptionId || !rewardId || !music.redeemManaged || rewardId !== music.redeemRewardId) return;
    const status = STATUS[ending](music);
    if (!status) return;
    try {
      await updateStatus({ redemptionId, rewardId, status });
    } catch (error) {
      console.warn(`[music] Twitch didn't take "${status}" for a redemption:`, messageOf(error));
    }
  };
export type Settle = ReturnType<typeof createSettle>;
