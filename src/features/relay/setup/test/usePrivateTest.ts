/*
 * Ties `createPrivateTest` to a React screen. One effect makes the test and leaves it on unmount,
 * another hands it each relay status, and its state comes back through `onChange`. What the screen
 * shows is worked out from that state and the status on each render.
 */
import { useEffect, useState } from 'react';
import { t } from '../../../../i18n/index.ts';
import { useTick } from '../../../../overlay/useTick.ts';
import { useLatest } from '../../../../services/useLatest.ts';
import { usePoll } from '../../../../services/usePoll.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { isIncoming } from '../frame/index.ts';
import { isCheckRunning } from './outcome.ts';
import { createPrivateTest, isOnAir, type PrivateTestState } from './privateTest.ts';

const STUCK_AFTER_S = 20;

/** A private test that waits while its screen is shown. */
export function usePrivateTest(relay: RelayState) {
  // The test is made once but outlives many renders; through `latest` its calls reach the current
  // relay, not the first one.
  const latest = useLatest(relay);
  const [state, setState] = useState<PrivateTestState>({ isStarting: false, failure: '', vainMs: 0 });
  const [test, setTest] = useState<ReturnType<typeof createPrivateTest> | null>(null);
  useEffect(() => {
    const own = createPrivateTest({
      start: () =>
        latest.current.act('POST /api/relay/obs-check/start', { failMessage: t("The test didn't start") }),
      stop: () =>
        void latest.current.act('POST /api/relay/obs-check/stop', {
          body: { goLive: false },
          failMessage: t("The test didn't stop"),
        }),
      onChange: setState,
    });
    // Kept in state, so that setting it renders again and the effect below hands over the status
    // already there.
    setTest(own);
    return own.leave;
  }, []);
  const { status } = relay;
  useEffect(() => test?.see(status), [test, status]);

  const run = status?.obsCheck ?? null;
  const isOnline = isIncoming(status);
  // The next test must wait before the streamer starts again, or that stream is public.
  usePoll(relay.reload, isOnline ? 1000 : null, { atOnce: false });
  // `waited` is read from the clock while rendering, so without a tick it would stand still
  // between statuses.
  useTick(isCheckRunning(run) || isOnline ? 1000 : null);
  // Whole seconds: 20,500 ms give 20, just enough for `isStuck`. A start time ahead of this clock
  // gives 0, not a negative number.
  const waited = run?.state === 'waiting' ? Math.max(0, Math.floor((Date.now() - run.startedAt) / 1000)) : 0;
  const { failure, vainMs } = state;
  return {
    status,
    run,
    isOnline,
    waited,
    ...state,
    isOnAir: status !== null && isOnAir(status),
    /** Whoever waits for so long may need help. */
    isStuck: !isOnline && !run?.wrongKey && (vainMs > 0 || waited >= STUCK_AFTER_S || failure !== ''),
    isDone: run?.state === 'done' || (run?.state === 'failed' && isOnline),
    again: () => void test?.again(),
  };
}
