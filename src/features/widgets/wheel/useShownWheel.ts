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

const SHOWN_MS = 5600;
const FADE_MS = 400;
/** A wheel that OBS doesn't draw tells nobody when it rests. */
const PATIENCE_MS = 3000;

/** One spin after the other, each from where the last one came to rest. Null while nothing is shown. */
export function useShownWheel() {
  const [spin, setSpin] = useState<Spin | null>(null);
  const steps = useRef<ReturnType<typeof setTimeout>[]>([]);
  const angle = useRef(0);

  function cancel() {
    for (const step of steps.current) clearTimeout(step);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the overlay goes.
  useEffect(() => cancel, []);

  /** Answers how long it takes; 0 when there is nothing to spin. */
  function start({ spinId, items, winnerIndex, durationMs }: Frame<'wheelSpin'>) {
    if (items.length < 2) return 0;
    cancel();
    const slices = slicesOf(items);
    const from = angle.current;
    const to = endAngle(from, slices, winnerIndex);
    angle.current = to;
    setSpin({ id: spinId, slices, winnerIndex, from, to, durationMs, phase: 'spinning' });

    steps.current = [setTimeout(land, durationMs + PATIENCE_MS)];
    return durationMs;
  }

  /** The wheel rests, which a busy PC may see later than it was asked for. */
  function land() {
    cancel();
    const turnTo = (phase: SpinPhase) => setSpin(now => now && { ...now, phase });
    turnTo('done');
    steps.current = [
      setTimeout(turnTo, SHOWN_MS, 'leaving'),
      setTimeout(() => {
        angle.current = 0;
        setSpin(null);
      }, SHOWN_MS + FADE_MS),
    ];
  }

  return { spin, start, land };
}
