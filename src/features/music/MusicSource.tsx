import { SourceCard } from '../../components/look/index.ts';
import { t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';

/** The card of the playing song, in the profile that is being edited. */
export function MusicSource() {
  const profile = useLive('profiles', ({ music }) => music);
  return (
    <SourceCard
      address={`/?view=nowplaying${profile ? `&musicProfile=${encodeURIComponent(profile)}` : ''}`}
      hint={t('Shows the song, and who asked for it.')}
    />
  );
}
