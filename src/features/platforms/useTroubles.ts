import { useState } from 'react';
import type { ConnectionState, ConnectionStatus } from '#shared/records.ts';
import { useFrame } from '../../live/index.tsx';

/** On its way back: such a status seldom repeats what went wrong. */
const TRYING = new Set<ConnectionState>(['connecting', 'reconnecting', 'disconnected']);

export const isTrying = (state: ConnectionState) => TRYING.has(state);

/** Until the streamer is live there is nothing to read. */
export const isWaiting = ({ state, reason }: ConnectionStatus) =>
  state === 'waiting_for_live' ||
  state === 'waiting_for_broadcast' ||
  state === 'ended' ||
  reason === 'offline';

/** Why a platform's chat isn't read although it should be, with what was said last; empty while nothing is wrong. */
export function unreadReason(status: ConnectionStatus | undefined, last = ''): string {
  if (!status || isWaiting(status)) return '';
  return status.state === 'error' || isTrying(status.state) ? status.error || last : '';
}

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
