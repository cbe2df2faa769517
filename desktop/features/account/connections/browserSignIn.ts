import type { AccountConnectionsView } from '#shared/contract/accountConnections.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { pause } from '../../../lib/pause.ts';
import type { AccountPlatform } from '../../../signIns/index.ts';
import type { NewConnections } from './newConnection.ts';
import { statusOf } from './service.ts';

const POLL_MS = 2000;
const GIVE_UP_MS = 10 * 60_000;

type Ended = NonNullable<AccountConnectionsView['lastSignIn']>;
type Outcome = Pick<Ended, 'state' | 'name' | 'error'>;

interface Following {
  platform: AccountPlatform;
  id: string;
  code: string;
  end: AbortController;
}

interface Deps {
  connections: NewConnections;
  /** A sign-in started or ended. */
  onChange: () => void;
  now: () => number;
  pollMs?: number;
  t: Translate;
}

/** Follows the one sign-in that the streamer is at in the browser, whichever button started it. */
export function createBrowserSignIn({ connections, onChange, now, pollMs = POLL_MS, t }: Deps) {
  let following: Following | null = null;
  let last: Ended | null = null;

  const failed = (error: string): Outcome => ({ state: 'failed', name: '', error });

  /** Null while it goes on. */
  async function look({ platform, id }: Following): Promise<Outcome | null> {
    const unfinished = () =>
      t("The {platform} sign-in didn't finish. Try again.", { platform: platformLabel(platform) });
    try {
      const { state, name, error } = await connections.progress(platform, id);
      if (state === 'waiting' || state === 'pending') return null;
      return state === 'done' ? { state, name, error: '' } : failed(error || unfinished());
    } catch (error) {
      // The service knows it no more. A busy service, or one out of reach, says nothing of it.
      const status = statusOf(error);
      return status >= 400 && status < 500 && status !== 429 ? failed((error as Error).message) : null;
    }
  }

  async function follow(job: Following) {
    const { platform, id, end } = job;
    const until = now() + GIVE_UP_MS;
    let outcome: Outcome | null = null;
    while (!outcome) {
      await pause(pollMs, end.signal);
      if (end.signal.aborted) return;
      if (now() > until) {
        void connections.cancel(platform, id);
        outcome = failed(
          t('The {value} sign-in took too long. Try again.', { value: platformLabel(platform) }),
        );
      } else outcome = await look(job);
    }
    // Cancelled or replaced while the service answered.
    if (end.signal.aborted) return;
    following = null;
    last = { platform, ...outcome, at: now() };
    onChange();
  }

  function letGo() {
    following?.end.abort();
    following = null;
  }

  async function cancel(platform: string, id: string) {
    if (following?.id === id) {
      letGo();
      onChange();
    }
    await connections.cancel(platform, id);
  }
  const cancelConnect = async () => {
    if (following) await cancel(following.platform, following.id);
  };

  return {
    progress: connections.progress,
    cancel,
    cancelConnect,

    /** Answers the page to open. Whatever was waited for before is given up. */
    async connect(platform: string) {
      await cancelConnect();
      const { platform: known, ...started } = await connections.begin(platform);
      // Another button may have been faster.
      void cancelConnect();
      following = { platform: known, id: started.id, code: started.code, end: new AbortController() };
      void follow(following);
      onChange();
      return started;
    },

    state: () => ({
      signingIn: following && { platform: following.platform, code: following.code },
      lastSignIn: last,
    }),
    stop: letGo,
  };
}
export type BrowserSignIn = ReturnType<typeof createBrowserSignIn>;
