import { useState } from 'react';
import type { ConnectionState } from '#shared/records.ts';
import { useFrame } from '../../live/index.tsx';

/** On its way back: such a status seldom repeats what went wrong. */
const TRYING = new Set<ConnectionState>(['connecting', 'reconnecting', 'disconnected']);

export const isTrying = (state: ConnectionState) => TRYING.has(state);

/** By platform: why its chat can't be read, in a sentence, until it can be again. */
export function useTroubles() {
  const [troubles, setTroubles] = useState<Readonly<Record<string, string>>>({});
  useFrame('status', ({ status: { platform, state, error } }) => {
    if (!error && isTrying(state)) return;
    const trouble = isTrying(state) || state === 'error' ? (error ?? '') : '';
    setTroubles(old => (old[platform] === trouble ? old : { ...old, [platform]: trouble }));
  });
  return troubles;
}
