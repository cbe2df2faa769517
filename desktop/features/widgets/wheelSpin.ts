import type { Broadcast } from '#shared/contract/index.ts';
import type { Spin } from '#shared/contract/wheel.ts';
import { group, itemsOf, text, toNumber, toText, trimmed } from '#shared/settings/rules.ts';
import { isOnWheel, type WheelEntry } from '#shared/settings/wheel.ts';
import { dueTo, type Emit } from '../../hub/index.ts';
import { newId } from '../../lib/newId.ts';
import { createTimers } from '../../lib/timers.ts';
import type { Store } from '../../store/index.ts';

/** How long the overlays turn. The result is told a moment later. */
const SPIN_MS = 6000;
const REST_MS = 300;

interface Deps {
  store: Pick<Store, 'settings'>;
  broadcast: Broadcast;
  emit: Emit;
}
/** `isBusy`: nothing is wrong with it, it only turns already. */
type Spun = ({ ok: true } & Spin) | { ok: false; error: string; isBusy?: true };

const readEntry = group({
  label: trimmed(80),
  /** 0 takes an entry off the wheel. One that was never set counts as 1. */
  weight: value => (value === 0 ? 0 : toNumber(value) || 1),
  color: text(16),
});
const entriesOf = (labels: unknown) => itemsOf(labels).map(label => readEntry({ label: toText(label) }));

function pick(entries: readonly WheelEntry[]): number {
  let left = Math.random() * entries.reduce((sum, { weight }) => sum + weight, 0);
  const winner = entries.findIndex(({ weight }) => {
    left -= weight;
    return left <= 0;
  });
  return Math.max(0, winner);
}

/** Decides before the wheel turns, so that every open overlay lands on the same slice. */
export function createWheel({ store, broadcast, emit }: Deps) {
  const timers = createTimers();
  let spinning = false;

  function turn(items: WheelEntry[], winnerIndex: number, onLanded?: (winner: string) => void): Spun {
    if (spinning) return { ok: false, error: 'wheel is already spinning', isBusy: true };
    if (items.length < 2) return { ok: false, error: 'the wheel needs at least 2 entries' };
    const winner = items[winnerIndex]?.label;
    if (winner === undefined) return { ok: false, error: 'the winner is not on the wheel' };
    const spin = { spinId: newId('spin'), durationMs: SPIN_MS };
    spinning = true;
    broadcast('wheelSpin', { ...spin, winnerIndex, items });
    timers.after(SPIN_MS + REST_MS, () => {
      spinning = false;
      onLanded?.(winner);
    });
    return { ok: true, ...spin, winner };
  }

  return {
    /** Two labels or more replace the saved wheel for this spin. `message` is what asked for it, if anything did. */
    spin(labels?: unknown, message?: Readonly<Record<string, unknown>>) {
      const given = entriesOf(labels).filter(isOnWheel);
      const saved = itemsOf(store.settings.wheel.items).map(readEntry).filter(isOnWheel);
      const items = given.length > 1 ? given : saved;
      return turn(items, pick(items), wheelResult =>
        emit({ type: 'wheel_result', platform: 'wheel', wheelResult, ...dueTo(message) }),
      );
    },
    /** Turns to a winner that was drawn elsewhere. No action answers: those wait for the wheel's own results. */
    reveal: (labels: readonly string[], winnerIndex: number) =>
      turn(entriesOf(labels), Math.floor(winnerIndex)),
    isSpinning: () => spinning,
    stop: timers.stop,
  };
}
export type Wheel = ReturnType<typeof createWheel>;
