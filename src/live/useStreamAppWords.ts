import { streamAppWords } from '#shared/streamApps/index.ts';
import { t } from '../i18n/index.ts';
import { useLive } from './index.tsx';

/** The streamer's own streaming program, in the words of the page's instructions. */
export const useStreamAppWords = () =>
  streamAppWords(
    useLive('settings', ({ relay }) => relay.ingestApp),
    t,
  );
