import { t } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';

/** When a stream starts, for whatever begins anew with each: what decides isn't always what the streamer expects. */
export function useStreamStart(): string {
  const { sessionSource } = useSetting('sendaro');
  const hasTwitch = useLive('twitchAuth', ({ connected, eventsEnabled }) => connected && eventsEnabled);
  switch (sessionSource) {
    case 'twitch':
      return t('A stream starts when Twitch goes live, as set in Stream Info.');
    case 'obs':
      return t('A stream starts when OBS starts streaming, as set in Stream Info.');
    case 'platforms':
      return t('A stream starts when the first platform goes live, as set in Stream Info.');
    default:
      return hasTwitch
        ? t('A stream starts when Twitch goes live, or two minutes after you go live elsewhere without it.')
        : t('A stream starts when OBS starts streaming, or without OBS when the first platform goes live.');
  }
}
