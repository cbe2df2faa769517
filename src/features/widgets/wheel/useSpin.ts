import { useEffect, useRef, useState } from 'react';
import type { Frame } from '#shared/contract/index.ts';
import { endAngle, type Slice, slicesOf } from './geometry.ts';

export type SpinPhase = 'spinning' | 'done' | 'leaving';

interface Spin {
  id: string;
  slices: readonly Slice[];
  winnerIndex: number;
  /** The angles between which it turns. */
  from: number;
  to: number;
  durationMs: number;
  phase: SpinPhase;
}

const USUAL_MS = 6000;
const SHOWN_MS = 5600;
const FADE_MS = 400;

/** One spin after the other, each from where the last one came to rest. Null while nothing is shown. */
export function useSpin() {
  const [spin, setSpin] = useState<Spin | null>(null);
  const steps = useRef<ReturnType<typeof setTimeout>[]>([]);
  const angle = useRef(0);

  function cancel() {
    for (const step of steps.current) clearTimeout(step);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the overlay goes.
  useEffect(() => cancel, []);

  /** Answers how long it takes; 0 when there is nothing to spin. */
  function start({ spinId, items, winnerIndex, durationMs = USUAL_MS }: Frame<'wheelSpin'>) {
    if (items.length < 2) return 0;
    cancel();
    const slices = slicesOf(items);
    const from = angle.current;
    const to = endAngle(from, slices, winnerIndex);
    angle.current = to;
    setSpin({ id: spinId, slices, winnerIndex, from, to, durationMs, phase: 'spinning' });

    const turnTo = (phase: SpinPhase) => setSpin(now => now && { ...now, phase });
    steps.current = [
      setTimeout(turnTo, durationMs, 'done'),
      setTimeout(turnTo, durationMs + SHOWN_MS, 'leaving'),
      setTimeout(
        () => {
          angle.current = 0;
          setSpin(null);
        },
        durationMs + SHOWN_MS + FADE_MS,
      ),
    ];
    return durationMs;
  }

  return { spin, start };
}
