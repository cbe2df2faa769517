import { DEFAULTS } from '#shared/settings/index.ts';
import type { NowPlaying } from '#shared/settings/nowPlaying.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import { profileSection } from '../../../live/sourceAddress.ts';

/** The look of the song card: that of the profile which is being edited, as the overlay draws it. */
export function useNowPlaying() {
  const { updateSetting } = useAppWindow();
  const chosen = useLive('profiles', ({ music }) => music);
  const saved = useLive('settings', settings => profileSection(settings, 'nowPlaying', chosen ?? undefined));
  // A profile is older than some of the settings.
  const section: NowPlaying = { ...DEFAULTS.settings.nowPlaying, ...saved };
  return {
    section,
    change: (fields: Partial<NowPlaying>) => updateSetting('nowPlaying', { ...section, ...fields }),
  };
}
