import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';

/** When a stream starts, for whatever begins anew with each: what decides isn't always what the streamer expects. */
export function useStreamStart(): string {
  const { sessionSource } = useSetting('sendaro');
  switch (sessionSource) {
    case 'twitch':
      return t('A stream starts when Twitch goes live, as set in Stream Info.');
    case 'obs':
      return t('A stream starts when OBS starts streaming, as set in Stream Info.');
    case 'platforms':
      return t('A stream starts when the first platform goes live, as set in Stream Info.');
    default:
      return t('A stream starts as soon as you go live, on whichever platform.');
  }
}
