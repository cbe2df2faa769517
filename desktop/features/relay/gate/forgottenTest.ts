import { FEEDS } from '#shared/relay/destinations.ts';
import { RESUME_GRACE_MS } from '../../../hub/index.ts';
import type { Gatekeeper } from './gatekeeper.ts';

interface Deps {
  gate: Pick<Gatekeeper, 'phase'>;
  /** A check of what is streamed waits for it, or reads it. */
  isChecking(): boolean;
}

/**
 * Notices a new stream that an old private test still keeps from everybody. A program without a link to the app can't say
 * that the test was over, and a line that broke is no end.
 */
export function createForgottenTest({ gate, isChecking }: Deps) {
  let seenAt = Number.NEGATIVE_INFINITY;
  let isForgotten = false;

  /** With each look at what comes in. */
  return () => {
    const now = performance.now();
    if (!FEEDS.some(feed => gate.phase(feed) === 'private')) isForgotten = false;
    else {
      if (now - seenAt > RESUME_GRACE_MS && !isChecking()) isForgotten = true;
      seenAt = now;
    }
    return isForgotten;
  };
}
