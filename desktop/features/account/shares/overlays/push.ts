import { overlayImages, type PictureFolder } from '../../../../media/index.ts';
import type { Ledger } from '../ledger.ts';
import type { createOverlayService } from './service.ts';
import { type OverlayKey, shapeAll } from './shape.ts';
import { withoutTips, withTips } from './tips.ts';

type Values = ReadonlyMap<OverlayKey, unknown>;

interface Deps {
  service: ReturnType<typeof createOverlayService>;
  pictures: PictureFolder;
  ledger: Ledger;
  /** What this PC has of it now. */
  heldHere: (key: OverlayKey) => unknown;
  mayTake: () => boolean;
  onTooBig: (keys: readonly OverlayKey[]) => void;
}

/** Sends settings to the account, and remembers what it took. */
export function createPush({ service, pictures, ledger, heldHere, mayTake, onTooBig }: Deps) {
  const tooBig = new Set<OverlayKey>();
  /** Null until the account has answered: the last run may have told of some. */
  let told: string | null = null;

  function tell() {
    const names = [...tooBig].sort();
    if (names.join() === told) return;
    told = names.join();
    onTooBig(names);
  }

  async function send(values: Values, until: number) {
    const keys = [...values.keys()];
    const before = new Map(keys.map(key => [key, heldHere(key)]));
    for (const [key, here] of before) ledger.sending(key, here);
    const { status, saved } = await service.send(
      Object.fromEntries([...values].map(([key, value]) => [key, withoutTips(key, value)])),
      until,
    );
    if (status === 0) return { status, isTaken: false };
    if (status !== 200) {
      if (status === 413 && keys.length === 1) tooBig.add(keys[0]!);
      if (status !== 413 || keys.length === 1) {
        console.warn(
          `[overlayShare] the account didn't take ${keys.join(', ') || 'the settings'} (${status})`,
        );
      }
      return { status, isTaken: false };
    }
    const kept = shapeAll(saved);
    for (const [key, value] of values) {
      tooBig.delete(key);
      if (!kept.has(key)) continue;
      const there = withTips(key, overlayImages.extract(kept.get(key), pictures.save));
      const sides = { here: before.get(key), there, changedThere: Date.now(), mayTake: mayTake() };
      ledger.sent(key, value, sides, heldHere(key));
    }
    return { status, isTaken: kept.size > 0 };
  }

  return {
    /** Of these the account has all: what was too big was made smaller, or taken back. */
    agreed(keys: readonly OverlayKey[]) {
      for (const key of keys) tooBig.delete(key);
    },
    tell,

    /** Answers whether the account took any. Null: it is too late, and has to be read again. */
    async send(values: Values, until: number) {
      const all = await send(values, until);
      if (all.status === 0) return null;
      let { isTaken } = all;
      // One setting that is too big holds up none of the others.
      if (all.status === 413 && values.size > 1) {
        for (const one of values) {
          const alone = await send(new Map([one]), Number.POSITIVE_INFINITY);
          isTaken ||= alone.isTaken;
        }
      }
      if (all.status === 200 || all.status === 413) tell();
      return isTaken;
    },
  };
}
