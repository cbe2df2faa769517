import { entryOf } from '../../../lib/maps.ts';
import type { LastAnswers } from '../calls.ts';

export const KEPT_MS = 30 * 60_000;

/** What a platform told, for as long as it is fresh. */
export interface Reading<T> {
  numbers: T;
  /** 0 when something is missing that the next try may bring. */
  keepMs: number;
}

/** Asks a platform once for all pages that want to know. Whoever signs in as somebody else gets their own numbers. */
export function createKept() {
  const kept = new Map<string, { numbers: object; expiresAt: number }>();
  /** Outlive the numbers: a refresh that fails takes nothing away. */
  const lastAnswers = new Map<string, LastAnswers>();

  return {
    async get<T extends object>(
      account: string,
      force: boolean,
      read: (last: LastAnswers) => Promise<Reading<T>>,
    ): Promise<T & { cached?: true }> {
      const known = kept.get(account);
      if (!force && known && known.expiresAt > Date.now()) {
        return { ...(known.numbers as T), cached: true };
      }
      const { numbers, keepMs } = await read(entryOf(lastAnswers, account, () => new Map()));
      if (keepMs > 0) kept.set(account, { numbers, expiresAt: Date.now() + keepMs });
      else kept.delete(account);
      return numbers;
    },
    clear: () => kept.clear(),
  };
}
export type Kept = ReturnType<typeof createKept>;
