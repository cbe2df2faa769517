import { useEffect } from 'react';
import type { ChatterRow } from '#shared/contract/streamAnalytics.ts';
import { useAskWhenConnected, useLive } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';

/** Each time, the whole stream is counted anew. */
const LOOK_EVERY_MS = 30_000;
/** Until somebody has written. */
const WAIT_MS = 10_000;

/** The viewers who wrote the most on this stream, or on the last one. */
export function useTopChatters(most: number): readonly ChatterRow[] {
  const from = useLive('liveState', state => state?.stream.startedAt ?? 0);
  const endedAt = useLive('liveState', state => state?.stream.endedAt ?? 0);
  const { value, ask } = useAnswer(async () => {
    if (from === 0) return [];
    const query = {
      from: String(from),
      limit: String(most),
      unbanned: '1',
      ...(endedAt > 0 && { to: String(endedAt) }),
    };
    return (await apiRequest('GET /api/stream-analytics/unique-chatters', { query })).rows;
  });
  useAskWhenConnected(ask);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another stream, or its end.
  useEffect(() => void ask(), [ask, from, endedAt]);
  usePoll(ask, endedAt > 0 ? null : value?.length ? LOOK_EVERY_MS : WAIT_MS, { atOnce: false });
  return value?.filter(({ isNoViewer }) => !isNoViewer) ?? [];
}
