import { useEffect, useRef } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import type { DeletedStream, StreamListRow } from '#shared/contract/streamAnalytics.ts';
import { useAskWhenConnected, useLive } from '../../live/index.tsx';
import { apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';
import { type Stream, streamQuery } from './stream.ts';
import { useAsked } from './useAsked.ts';

const NONE_DELETED: readonly DeletedStream[] = [];
/** How often what runs is counted anew. */
const LIVE_MS = 30_000;

/** Changes when a platform, or the stream as a whole, goes live or ends. */
const useOnAir = () =>
  useLive('liveState', state => {
    const live = Object.entries(state?.platforms ?? {}).filter(([, { live }]) => live);
    return [state?.session.active, ...live.map(([platform]) => platform)].join();
  });

/** All that the app remembers, the newest first. */
export function useStreams() {
  const { value, ...asked } = useAnswer(() =>
    apiRequest('GET /api/stream-analytics/sessions', { query: { limit: 'all', joined: '1' } }),
  );
  const streams = {
    ...asked,
    value: (value?.sessions as StreamListRow[]) ?? null,
    deleted: value?.deleted ?? NONE_DELETED,
  };
  const { ask } = streams;
  useAskWhenConnected(ask);
  const onAir = useOnAir();
  const before = useRef(onAir);
  useEffect(() => {
    if (before.current !== onAir) void ask();
    before.current = onAir;
  }, [onAir, ask]);
  const isLive = useLive('liveState', state => state?.session.active) || streams.value?.[0]?.isLive;
  usePoll(ask, isLive ? LIVE_MS : null, { atOnce: false });
  return streams;
}
export type Streams = ReturnType<typeof useStreams>;

export type PlatformNumbers = Answer<'GET /api/platform-analytics/all'>;

/** What Twitch, YouTube and Kick say themselves. `refresh` asks them anew, and not the app's memory. */
export function usePlatformNumbers() {
  const isForced = useRef(false);
  const numbers = useAnswer(() => {
    const query = isForced.current ? { force: '1' } : {};
    isForced.current = false;
    return apiRequest('GET /api/platform-analytics/all', { query });
  });
  const { ask } = numbers;
  useEffect(() => void ask(), [ask]);
  return {
    ...numbers,
    refresh() {
      isForced.current = true;
      void ask();
    },
  };
}
export type NumbersAsked = ReturnType<typeof usePlatformNumbers>;

/** A part of a stream's record, which is counted anew as long as the stream runs. `more` tells questions apart. */
export function useStreamPart<Value>(
  stream: Stream,
  question: (query: ReturnType<typeof streamQuery>) => Promise<Value>,
  more = '',
) {
  const query = streamQuery(stream);
  // Its last seconds are counted once it is over.
  const part = useAsked(JSON.stringify([query, stream.endedAt, more]), () => question(query));
  usePoll(part.ask, stream.isLive ? LIVE_MS : null, { atOnce: false });
  return part;
}
