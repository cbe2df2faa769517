import { useEffect, useState } from 'react';
import { windowMemory } from '../../../services/stored.ts';
import type { Flow } from './useFlow.ts';

/** The streamer went on without a check. It is kept in mind until a stream has arrived, or the window closes. */
export function useSkippedCheck({ isConnected, relay }: Pick<Flow, 'isConnected' | 'relay'>) {
  const name = `sendaro.guide.skipped.${relay.where}`;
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
