import { usePanel } from '../../live/panel.ts';
import { apiRequest } from '../../services/api.ts';

/** The ids of the streamer's voices that their service no longer has. */
export function useLostVoices(): readonly string[] {
  const { value } = usePanel(() => apiRequest('GET /api/native-tts/lost-voices'), {
    lostVoices: (_, { aliasIds }) => ({ aliasIds }),
  });
  return value?.aliasIds ?? [];
}
