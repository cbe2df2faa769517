import { messageOf } from './messageOf.ts';

/** For questions whose failure has an ordinary answer, which nobody needs to read of. */
export function orElse<T>(otherwise: T, ask: () => T): T {
  try {
    return ask();
  } catch {
    return otherwise;
  }
}

/**
 * Runs a step that must never stop its neighbours. A failure is logged as "[area] what failed:" and answers
 * undefined; a promise is guarded in the same way.
 */
export function guard<T>(area: string, what: string, step: () => T): T | undefined {
  const report = (error: unknown) => console.warn(`[${area}] ${what} failed:`, messageOf(error));
  try {
    const result = step();
    if (result instanceof Promise) {
      return result.catch(error => {
        report(error);
        return undefined;
      }) as T;
    }
    return result;
  } catch (error) {
    report(error);
    return undefined;
  }
}
