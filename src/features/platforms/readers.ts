import { useFrame } from '../../live/index.tsx';
import { useFollowed } from '../../live/panel.ts';
import { apiRead, apiRequest } from '../../services/api.ts';
import { createAnswer, useKeptAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';

const POLL_MS = 4000;

/** One answer of each for the whole window. The Platforms button keeps them fresh. */
const facebook = createAnswer(() => apiRequest('GET /api/facebook/status'));
// Why Rumble can't be read is part of the news.
const rumble = createAnswer(() => apiRead('GET /api/rumble/status'));

export const useKnownReaders = () => ({
  facebook: useKeptAnswer(facebook).value,
  rumble: useKeptAnswer(rumble).value,
});

/** What Facebook's reader is doing; counted up to the minute only while somebody looks. */
export function useFacebookStatus(open: boolean) {
  const answer = useFollowed(useKeptAnswer(facebook), {
    facebookStatus: (_, { status }) => status,
  });
  usePoll(answer.ask, open ? POLL_MS : null);
  return answer;
}

export function useRumbleStatus(open: boolean) {
  const answer = useFollowed(useKeptAnswer(rumble), {});
  // Whoever pastes a link sees at once whether Rumble takes it.
  useFrame('status', ({ status }) => status.platform === 'rumble' && void answer.ask());
  usePoll(answer.ask, open ? POLL_MS : null);
  return answer;
}
