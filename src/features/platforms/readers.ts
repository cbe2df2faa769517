import { useFrame } from '../../live/index.tsx';
import { usePanel } from '../../live/panel.ts';
import { apiRead, apiRequest } from '../../services/api.ts';
import { usePoll } from '../../services/usePoll.ts';

const POLL_MS = 4000;

/** What Facebook's reader is doing; counted up to the minute only while somebody looks. */
export function useFacebookStatus(open: boolean) {
  const answer = usePanel(() => apiRequest('GET /api/facebook/status'), {
    facebookStatus: (_, { status }) => status,
  });
  usePoll(answer.ask, open ? POLL_MS : null);
  return answer;
}

export function useRumbleStatus(open: boolean) {
  // Why Rumble can't be read is part of the news.
  const answer = usePanel(() => apiRead('GET /api/rumble/status'), {});
  // Whoever pastes a link sees at once whether Rumble takes it.
  useFrame('status', ({ status }) => status.platform === 'rumble' && void answer.ask());
  usePoll(answer.ask, open ? POLL_MS : null);
  return answer;
}
