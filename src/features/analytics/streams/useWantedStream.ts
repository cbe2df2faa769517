import { useEffect } from 'react';
import { listen } from '../../../services/pageEvents.ts';
import { forget, recall } from '../../../services/stored.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { WANTED_STREAM } from '../open.ts';
import { holds, type StreamRow } from './rows.ts';

/** Opens the stream that a notice or another page leads to, as soon as it is in the list. */
export function useWantedStream(rows: readonly StreamRow[], open: (key: string) => void) {
  const look = useLatest((id = Number(recall(WANTED_STREAM))) => {
    const row = id > 0 && rows.find(one => holds(one, id));
    if (!row) return;
    forget(WANTED_STREAM);
    open(row.key);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it may be among the new ones.
  useEffect(() => look.current(), [rows]);
  useEffect(() => listen('analytics:session-target', ({ sessionId }) => look.current(sessionId)), []);
}
