import type { StreamAppWords } from '#shared/streamApps/index.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { PC_ORIGIN } from '../../services/address.ts';
import { apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';

/** The page that plays speech, as the streaming program loads it. */
export const SOURCE_URL = `${PC_ORIGIN}/?view=ttsaudio`;

/** OBS and what is built on it can take a source's sound away from the PC's speakers. */
export const canControlAudio = (app: string) => ['obs', 'streamlabs'].includes(app);

export const keepVisible = () =>
  t('It can be tiny, but keep it visible: a hidden source is silent. Every scene needs one.');

/** Where speech is heard, in the same words wherever a streamer looks for it. */
export const sourceAdvice = ({ id, name }: Pick<StreamAppWords, 'id' | 'name'>) =>
  [
    t('Read-aloud plays through the TTS audio source in {app}; the chat overlay stays silent.', {
      app: name,
    }),
    canControlAudio(id) ? t('Tick "Control audio via OBS" on it.') : t('Give it its own audio track.'),
    keepVisible(),
  ].join(' ');

/** Nothing on this PC feeds the stream: read-aloud is for the streamer's own ears. */
export const useIsPhone = () => useLive('settings', ({ relay }) => relay.ingestSource === 'phone');

const askPages = () => apiRequest('GET /api/preflight/overlays');

/** Whether the streaming program plays speech; undefined until the app has told. `every`: how often to look, in ms. */
export function useHeard(every: number | null) {
  const { id } = useStreamAppWords();
  const isPhone = useIsPhone();
  const { value, ask } = useAnswer(askPages);
  usePoll(ask, every);
  // Only OBS says who it is.
  return value?.clients.some(
    ({ kind, obs, inApp }) => kind === 'ttsaudio' && (obs || ((isPhone || id !== 'obs') && !inApp)),
  );
}

/** After a test that went to the stream: without a page that plays it, it was silent. */
export async function tellIfUnheard() {
  const answer = await askPages().catch(() => null);
  if (!answer || answer.clients.some(({ kind }) => kind === 'ttsaudio')) return;
  toast.error(
    t(
      'Nobody heard that: no TTS audio source is open. Copy its link from OBS Sources into your streaming app, and keep the source visible.',
    ),
  );
}
