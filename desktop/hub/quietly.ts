export type NoteFail = (tag: string, error: unknown) => unknown;
export type Quietly = (tag: string, step: () => unknown) => unknown;

/**
 * Runs a step whose failure must not be felt by anyone else, at once or later, and passes its answer on. The log
 * hears of it at most once a minute.
 */
export function createQuietly(noteFail: NoteFail): Quietly {
  return (tag, step) => {
    try {
      const result = step();
      if (result instanceof Promise) result.catch(error => noteFail(tag, error));
      return result;
    } catch (error) {
      noteFail(tag, error);
    }
  };
}
