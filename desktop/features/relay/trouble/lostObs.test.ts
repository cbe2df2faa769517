import { expect, test, vi } from 'vitest';
import { createLostObs } from './lostObs.ts';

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
    vi.advanceTimersByTime(linkLostMs);
    if (linkLostMs) look(true);
    if (isEndTold) obs.endTold();
    expect([look(false), look(false)]).toEqual([isLost, false]);
    vi.useRealTimers();
  },
);
