import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { type ActiveLiveChat, GoogleRefusal, type YoutubeAuth } from '../youtubeAuth/index.ts';
import { isUsedUp, type YoutubeUsage } from '../youtubeUsage/index.ts';
import { answerHolds, type PageLook } from './lookWaits.ts';
import { restAfter } from './refusals.ts';
import { type GetAccessToken, withToken } from './withToken.ts';

interface Deps {
  auth: Pick<YoutubeAuth, 'getActiveLiveChat'>;
  usage: Pick<YoutubeUsage, 'easeOff'>;
  getAccessToken: GetAccessToken;
  isSending: () => boolean;
  isStarting: () => boolean;
  t: Translate;
}

const NO_LOGIN = msg(
  "Sendaro can't use your YouTube login right now. If it stays like this, click Platforms at the top, then Reconnect next to YouTube.",
);
const NO_QUOTA = msg(
  "YouTube's daily limit is used up. Chat is still shown; posting and moderating work again after midnight Pacific time.",
);

/** Asks the Data API for the streamer's broadcast, as seldom as will do. */
export function createBroadcasts({ auth, usage, getAccessToken, isSending, isStarting, t }: Deps) {
  const retries = createBackoff({ base: 30_000, cap: 15 * 60_000 });
  let askedAt = Number.NEGATIVE_INFINITY;
  let askedAbout: PageLook;
  let retryAt = 0;
  /** YouTube asked for this rest, and nothing cuts it short. */
  let restUntil = 0;
  let trouble: Pick<ConnectionStatus, 'error' | 'reason'> | null = null;

  function noteFailure(error: Error) {
    const { status, reason } = error instanceof GoogleRefusal ? error : { status: 0, reason: '' };
    const rest = restAfter({ status, reason });
    trouble = { error: isUsedUp(reason) ? t(NO_QUOTA) : error.message, reason };
    askedAt = Number.NEGATIVE_INFINITY;
    if (rest) restUntil = performance.now() + rest;
    else retryAt = performance.now() + retries.next();
  }

  return {
    /** Null when there is none, or when YouTube didn't say: `trouble` then tells why. */
    async find(page: PageLook): Promise<ActiveLiveChat | null> {
      askedAt = performance.now();
      askedAbout = page;
      try {
        const ask = (token: string) => auth.getActiveLiveChat(token, page);
        const found = await withToken(getAccessToken, ask, t(NO_LOGIN));
        trouble = null;
        retries.reset();
        return found;
      } catch (error) {
        noteFailure(error as Error);
        return null;
      }
    },
    /** Until the API may be asked again; 0 means now. A video that it wasn't asked about is worth it at once. */
    rest(page: PageLook): number {
      const known = !page || page === askedAbout;
      const now = { sending: isSending(), isStarting: isStarting(), easing: Boolean(usage.easeOff()) };
      const holds = known ? answerHolds({ page, ...now }) : 0;
      return Math.max(0, Math.max(askedAt + holds, retryAt, restUntil) - performance.now());
    },
    trouble: () => trouble,
    /** Something happened since: the last answer no longer holds. */
    forget() {
      askedAt = Number.NEGATIVE_INFINITY;
    },
    /** The network is a new one. */
    retry() {
      retryAt = 0;
      retries.reset();
    },
  };
}
export type Broadcasts = ReturnType<typeof createBroadcasts>;
