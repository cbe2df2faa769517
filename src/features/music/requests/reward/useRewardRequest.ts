import { useState } from 'react';
import { useMusic } from '../../useMusic.ts';

/** One request about the reward at a time, with why it failed. */
export function useRewardRequest() {
  const { saved } = useMusic();
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<Error | null>(null);

  /** True when it was done. */
  async function run(request: () => Promise<unknown>) {
    setBusy(true);
    setError(null);
    try {
      // The answer changes the same settings: what was edited a moment ago would undo it.
      if (!(await saved())) return false;
      await request();
      return true;
    } catch (failure) {
      setError(failure as Error);
      return false;
    } finally {
      setBusy(false);
    }
  }
  return { isBusy, error, run };
}
