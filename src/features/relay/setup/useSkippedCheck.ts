import { useEffect, useState } from 'react';
import { windowMemory } from '../../../services/stored.ts';

const NAME = 'sendaro.guide.skipped';

/** The streamer went on without a check. It is kept in mind until a stream has arrived, or the window closes. */
export function useSkippedCheck(isConnected: boolean) {
  const [isSkipped, setSkipped] = useState(() => windowMemory.recall(NAME) === '1');
  useEffect(() => {
    if (!isConnected) return;
    setSkipped(false);
    windowMemory.forget(NAME);
  }, [isConnected]);
  return {
    isSkipped: isSkipped && !isConnected,
    skip() {
      setSkipped(true);
      windowMemory.keep(NAME, '1');
    },
  };
}
