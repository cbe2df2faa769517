/*
 * Tells whether read-aloud is heard and sends a spoken test through the app, keeping whether the
 * last one was accepted.
 */
import { useState } from 'react';
import { VOICE_SAMPLE } from '#shared/speechCatalog.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useHeard } from '../obsSource.ts';
import { useSpeech } from '../useSpeech.ts';

/** Whether the streaming program plays read-aloud. `every`: how often to look, in milliseconds. */
export function useStream(every: number | null) {
  const { saved } = useSpeech();
  const isHeard = useHeard(every);
  const [isSent, setSent] = useState(false);

  return {
    isHeard,
    isSent,
    async test() {
      setSent(false);
      // The request names no voice, so settings still being written must land first. If that
      // fails, no test is sent and isSent stays false.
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
