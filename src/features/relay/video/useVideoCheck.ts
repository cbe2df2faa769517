import { useEffect } from 'react';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';

const SETTLED_MS = 300;

/** What would stop a stream of the ticked videos; asked for anew whenever that may have changed. */
export function useVideoCheck(
  { enabled, destinations, video }: FullRelayStatus,
  ids: string[],
  loop: boolean,
) {
  const answer = useAnswer(async () => {
    const { check } = await apiRequest('POST /api/relay/video/check', { body: { ids, loop } });
    return check;
  });
  const { ask } = answer;
  const isPlaying = video?.playing ?? false;
  const state = JSON.stringify([
    ...[ids, loop, enabled],
    video?.library.map(({ id, ready, stale, job }) => [id, ready, stale, job?.state]),
    destinations.map(({ id, enabled: isOn }) => [id, isOn]),
  ]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: everything that the check looks at.
  useEffect(() => {
    if (isPlaying) return;
    const timer = setTimeout(ask, SETTLED_MS);
    return () => clearTimeout(timer);
  }, [state, isPlaying, ask]);
  return answer;
}
