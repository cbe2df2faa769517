import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../../i18n/index.ts';
import { isIncoming } from '../frame/index.ts';
import { isCheckRunning } from './outcome.ts';

const AGAIN_AFTER_MS = 4000;
/** Tests in a row to which nothing came. */
const MOST_STARTS = 8;
/** A test that began this long before the screen may still count as its own. */
const BEFORE_MS = 5000;

type Seen = Pick<FullRelayStatus, 'feeds' | 'obsCheck' | 'testHold' | 'destinations' | 'enabled'>;

const ON_AIR = ['live', 'connecting', 'reconnecting'];

/** Viewers see the stream, or the screen that holds their place: a test would take it from them. */
export function isOnAir({ feeds, testHold, destinations, enabled }: Seen): boolean {
  if (testHold) return false;
  const receiving = destinations.filter(one => one.enabled && !['retired', 'by_obs'].includes(one.state));
  return (
    receiving.some(({ state }) => ON_AIR.includes(state)) ||
    [feeds.main, feeds.vertical].some(({ holdingSince }) => holdingSince > 0) ||
    // Its platforms are about to connect.
    (enabled && receiving.length > 0 && isIncoming({ feeds }))
  );
}

export interface PrivateTestState {
  isStarting: boolean;
  /** Why it waits no longer; "" while it does. */
  failure: string;
  /** How long tests have waited for nothing since the last stream. */
  vainMs: number;
}

interface Deps {
  /** Answers what became of it; null when it was refused. */
  start: () => Promise<{ status: Pick<Seen, 'obsCheck'> } | null>;
  stop: () => void;
  onChange: (state: PrivateTestState) => void;
}

/** Keeps a private test waiting for as long as its screen is open, so that whatever is streamed meets a check. */
export function createPrivateTest({ start, stop, onChange }: Deps) {
  const openedAt = Date.now();
  let state: PrivateTestState = { isStarting: false, failure: '', vainMs: 0 };
  let status: Seen | null = null;
  let runState: string | undefined;
  let starts = 0;
  let startedAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isGone = false;
  /** A test was streamed, and the next one waits by itself. */
  let isAgain = false;

  function change(fields: Partial<PrivateTestState>) {
    state = { ...state, ...fields };
    if (!isGone) onChange(state);
  }

  function isWanted() {
    if (!status || isGone || state.isStarting || state.failure) return false;
    const { obsCheck: run } = status;
    if (isCheckRunning(run) || isOnAir(status)) return false;
    return !isIncoming(status) || !run || run.state === 'cancelled';
  }

  function plan() {
    clearTimeout(timer);
    if (!isWanted()) return;
    if (starts >= MOST_STARTS) {
      return change({ failure: t('Nothing arrived for a long while, so the test stopped waiting.') });
    }
    timer = setTimeout(begin, Math.max(0, startedAt + AGAIN_AFTER_MS - Date.now()));
  }

  async function begin() {
    clearTimeout(timer);
    if (state.isStarting) return;
    startedAt = Date.now();
    change({ isStarting: true });
    const answer = await start();
    if (answer) starts += 1;
    if (isGone && isAgain && answer?.status.obsCheck?.state === 'waiting') stop();
    change({
      isStarting: false,
      ...(!answer && {
        failure: t(
          "The test couldn't start (the message above says why). Press Wait again to try once more.",
        ),
      }),
    });
    plan();
  }

  return {
    /** Takes each new status of the relay. */
    see(next: Seen | null) {
      status = next;
      const run = next?.obsCheck;
      if (next && isIncoming(next)) {
        starts = 0;
        isAgain = true;
        if (state.vainMs) change({ vainMs: 0 });
      }
      if (run?.state !== runState) {
        runState = run?.state;
        if (run?.state === 'expired' && run.startedAt >= openedAt - BEFORE_MS) {
          change({ vainMs: state.vainMs + run.until - run.startedAt });
        }
      }
      plan();
    },
    again() {
      starts = 0;
      change({ failure: '', vainMs: 0 });
      return begin();
    },
    /** The streamer's test waits on, whatever page is open. One that nobody asked for would hold back the next stream. */
    leave() {
      isGone = true;
      clearTimeout(timer);
      if (isAgain && status?.obsCheck?.state === 'waiting') stop();
    },
  };
}
