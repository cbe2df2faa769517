import { randomBytes } from 'node:crypto';

/** The sign-ins that send a browser away and wait for its return. */
export type SignInFlow = 'user' | 'bot' | 'youtube' | 'kick' | 'spotify';

export interface PendingSignIn {
  state: string;
  createdAt: number;
  /** Proves that who redeems the code is who asked for it. */
  verifier?: string;
  /** The Google client that the consent page was opened with. */
  cid?: string;
}

export const PENDING_TTL_MS = 10 * 60_000;
const SWEEP_MS = 60_000;

/**
 * Ties a browser that comes back from a service to the sign-in that the app started: once, and for ten minutes. Each
 * flow has one at a time, so that of two open tabs only the newer one counts.
 */
export function createPendingSignIns(now: () => number = Date.now) {
  const flows = new Map<SignInFlow, PendingSignIn>();
  const isOld = ({ createdAt }: PendingSignIn) => now() - createdAt > PENDING_TTL_MS;

  const sweep = setInterval(() => {
    for (const [flow, pending] of flows) if (isOld(pending)) flows.delete(flow);
  }, SWEEP_MS);
  sweep.unref();

  return {
    /** Answers the state that goes to the service and must come back unchanged. */
    issue(flow: SignInFlow, extra: Pick<PendingSignIn, 'verifier' | 'cid'> = {}) {
      const state = randomBytes(16).toString('hex');
      flows.set(flow, { ...extra, state, createdAt: now() });
      return state;
    },
    /** Null for a stranger's, late or used state. A wrong one leaves the right one usable. */
    consume(flow: SignInFlow, state: unknown): PendingSignIn | null {
      const pending = flows.get(flow);
      if (!pending) return null;
      const old = isOld(pending);
      if (!old && state !== pending.state) return null;
      flows.delete(flow);
      return old ? null : pending;
    },
    stop: () => clearInterval(sweep),
  };
}
export type PendingSignIns = ReturnType<typeof createPendingSignIns>;
