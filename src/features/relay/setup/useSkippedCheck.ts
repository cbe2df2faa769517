import { useEffect, useState } from 'react';
import { windowMemory } from '../../../services/stored.ts';

/** The streamer went on without a check. It is kept in mind until a stream has arrived, or the window closes. */
export function useSkippedCheck(isConnected: boolean, isCloud: boolean) {
  const name = `sendaro.guide.skipped.${isCloud ? 'cloud' : 'pc'}`;
  const [isSkipped, setSkipped] = useState(() => windowMemory.recall(name) === '1');
  useEffect(() => {
    if (!isConnected) return;
    setSkipped(false);
    windowMemory.forget(name);
  }, [isConnected, name]);
  return {
    isSkipped: isSkipped && !isConnected,
    skip() {
      setSkipped(true);
      windowMemory.keep(name, '1');
    },
  };
}
