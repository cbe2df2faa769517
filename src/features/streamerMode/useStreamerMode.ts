import { useSyncExternalStore } from 'react';
import { usePage } from '../../live/index.tsx';
import { type Detail, MASKS } from './masks.ts';

export function useStreamerMode() {
  const { streamerMode } = usePage();
  return useSyncExternalStore(streamerMode.subscribe, streamerMode.shown);
}

/** A private detail as this window may show it now: `useMask('email')(account.email)`. */
export function useMask(detail: Detail) {
  const { hidden } = useStreamerMode();
  return hidden ? MASKS[detail] : (text: string) => text;
}
