import { inTime } from '../../lib/inTime.ts';

/**
 * How long the chat waits to learn who somebody is. Once one line has waited in vain, none waits any more until
 * Twitch has answered a question in time again.
 */
export function createPatience(lineMs: number) {
  let isSpent = false;
  /** Lets each line go that waits now. */
  const waiting = new Set<() => void>();

  return {
    /** A question that has just been sent to Twitch. */
    async watch<T>(answer: Promise<T>): Promise<T> {
      const askedAt = performance.now();
      const said = await answer;
      if (performance.now() - askedAt < lineMs) isSpent = false;
      return said;
    },
    /** Null where nobody waits any longer. */
    async wait<T>(answer: Promise<T>): Promise<T | null> {
      if (isSpent) return null;
      const { promise: spent, resolve } = Promise.withResolvers<null>();
      const letGo = () => resolve(null);
      waiting.add(letGo);
      try {
        return await inTime(lineMs, Promise.race([answer, spent]), 'the chat goes on');
      } catch {
        isSpent = true;
        for (const other of waiting) other();
        return null;
      } finally {
        waiting.delete(letGo);
      }
    },
  };
}
export type Patience = ReturnType<typeof createPatience>;
