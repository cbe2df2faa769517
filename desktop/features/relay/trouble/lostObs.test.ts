/*
 * Plays out how a stream can end and checks which ends count as OBS itself going away: first on
 * the tracker alone, then through the follower that wraps it. One call to follow is one look, so
 * flags are changed between looks. A look with the stream online has to come first, since an end
 * is noticed only as a change from online to offline.
 */
import { expect, test, vi } from 'vitest';
import { t } from '../../../../src/i18n/node.ts';
import { createLostObs } from './lostObs.ts';
import { createLostStreams } from './lostStreams.ts';

test.each([
  ['crashes', { linkLostMs: 0 }, true],
  ['says that it stopped, and is closed', { linkLostMs: 0, isEndTold: true }, false],
  ['stops on purpose, long after its link was cut', { linkLostMs: 90_000 }, false],
])(
  'an OBS that %s',
  (_, { linkLostMs, isEndTold = false }: { linkLostMs: number; isEndTold?: boolean }, isLost) => {
    vi.useFakeTimers();
    let isLinked = true;
    const obs = createLostObs({ isLinked: () => isLinked, isSent: () => true });
    const look = (online: boolean) => obs.follow({ online, holdingSince: 0 });
    expect([look(true), look(true)]).toEqual([false, false]);
    isLinked = false;
    // At 90_000 the last linked look is older than the 60 seconds within which link and stream
    // must go together, so the end counts as ordinary.
    vi.advanceTimersByTime(linkLostMs);
    if (linkLostMs) look(true);
    if (isEndTold) obs.endTold();
    // The second look stays false because the first one already noted the stream as offline.
    expect([look(false), look(false)]).toEqual([isLost, false]);
    vi.useRealTimers();
  },
);

test.each([
  ['', 'OBS closed or crashed, so your stream ended.', true],
  ['192.168.1.20:4455', undefined, false],
])(
  'an OBS at "%s" that is closed, or ends its stream, as the one from here does',
  (elsewhere, told, isTold) => {
    const lost = vi.fn();
    const follow = vi.fn();
    let [online, isConnected] = [true, true];
    const streams = createLostStreams({
      gate: { phase: () => 'off' },
      alerts: { lost, held: () => {} },
      reports: { follow },
      now: () => ({
        feeds: { main: { online, holdingSince: 0 } },
        destinations: [{ state: 'live' }],
        ingestApp: 'obs',
        source: 'obs',
      }),
      destinations: () => [],
      obs: { isConnected: () => isConnected, elsewhere: () => elsewhere },
      t,
    } as never);
    streams.follow();
    [online, isConnected] = [false, false];
    streams.follow();
    expect(lost.mock.lastCall?.[0]).toBe(told);

    [online, isConnected] = [true, true];
    // Coming online clears an end told earlier, so a true in the last report can only stem from
    // obsEndTold.
    streams.follow();
    streams.obsEndTold();
    streams.follow();
    expect(follow.mock.lastCall?.[0].isEndTold).toBe(isTold);
  },
);
