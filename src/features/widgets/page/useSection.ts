import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import { profileSection } from '../../../live/sourceAddress.ts';

/** Widgets of which each profile of a list holds a copy. */
const PROFILES = { carrouselOverlay: 'carrousel', tiktokLikesOverlay: 'likes' } as const;

type Widget =
  keyof typeof PROFILES | 'polls' | 'wheel' | 'labels' | 'eventList' | 'emoteWall' | 'tiktokJoinsOverlay';

/** The settings of a widget as its page shows them: those of the profile that is being edited, where it has any. */
export function useSection<Key extends Widget>(key: Key) {
  const { updateSetting } = useAppWindow();
  const chosen = useLive('profiles', profiles =>
    key in PROFILES ? profiles[PROFILES[key as keyof typeof PROFILES]] : null,
  );
  const saved = useLive('settings', settings =>
    chosen === null
      ? settings[key]
      : (profileSection(settings, key as keyof typeof PROFILES, chosen) as Settings[Key]),
  );
  // A profile is older than some of the settings.
  const section = chosen === null ? saved : { ...DEFAULTS.settings[key], ...saved };
  return {
    section,
    change: (fields: Partial<Settings[Key]>) => updateSetting(key, { ...section, ...fields }),
  };
}
