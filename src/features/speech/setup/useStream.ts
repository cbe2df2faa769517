import { useState } from 'react';
import { VOICE_SAMPLE } from '#shared/speechCatalog.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { useSpeech } from '../useSpeech.ts';

/** Whether the streaming program plays read-aloud. `every`: how often to look, in milliseconds. */
export function useStream(every: number | null) {
  const { id } = useStreamAppWords();
  const { saved } = useSpeech();
  const { value, ask } = useAnswer(() => apiRequest('GET /api/preflight/overlays'));
  usePoll(ask, every);
  const [isSent, setSent] = useState(false);

  return {
    // Only OBS says who it is.
    isHeard: value?.clients.some(
      ({ kind, obs, inApp }) => kind === 'ttsaudio' && (obs || (id !== 'obs' && !inApp)),
    ),
    isSent,
    async test() {
      setSent(false);
      if (!(await saved())) return;
      try {
        await apiRequest('POST /api/native-tts/test', { body: { text: t(VOICE_SAMPLE) } });
        setSent(true);
      } catch (error) {
        toast.error(t("The test didn't play: {error}", { error: (error as Error).message }));
      }
    },
  };
}
export type Stream = ReturnType<typeof useStream>;
