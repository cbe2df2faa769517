import { placeOf } from '../components/nav/index.ts';
import type { Problem } from '../components/topbar/index.ts';
import { t } from '../i18n/index.ts';
import { useLive, useSetting } from '../live/index.tsx';

const FIX_TAB = 'musicSetup';

/** What doesn't work though the streamer has switched it on. */
export function useProblems(openTab: (tab: string) => void): Problem[] {
  const { connected, problem } = useLive('spotifyAuth');
  const wantsMusic = useSetting('music').enabled;
  const loaded = useLive('loaded');
  if (!placeOf(FIX_TAB)) return [];

  const onFix = () => openTab(FIX_TAB);
  if (problem) {
    const title = t("Spotify isn't working");
    return [{ key: 'spotify', title, detail: problem, fixLabel: t('Open Spotify setup'), onFix }];
  }
  if (!loaded || !wantsMusic || connected) return [];
  return [
    {
      key: 'spotify',
      title: t("Spotify isn't connected"),
      detail: t(
        "Song requests are on, but Spotify isn't connected, so !play does nothing. Connect Spotify to fix it.",
      ),
      fixLabel: t('Connect Spotify'),
      onFix,
    },
  ];
}
