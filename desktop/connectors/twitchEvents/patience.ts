import { inTime } from '../../lib/inTime.ts';

/**
 * How long the chat waits to learn who somebody is. Once one line has waited in vain, none waits any more until
 * Twitch has answered a question in time again.
 */
export function createPatience(lineMs: number) {
  let spent = Promise.withResolvers<null>();
  let isSpent = false;

  return {
    /** A question that has just been sent to Twitch. */
    async watch<T>(answer: Promise<T>): Promise<T> {
      const askedAt = performance.now();
      const said = await answer;
      if (isSpent && performance.now() - askedAt < lineMs) {
        isSpent = false;
        spent = Promise.withResolvers();
      }
      return said;
    },
    /** Null where nobody waits any longer. */
    async wait<T>(answer: Promise<T>): Promise<T | null> {
      if (isSpent) return null;
      const { promise, resolve } = spent;
      try {
        return await inTime(lineMs, Promise.race([answer, promise]), 'the chat goes on');
      } catch {
        isSpent = true;
        resolve(null);
        return null;
      }
    },
  };
}
export type Patience = ReturnType<typeof createPatience>;
