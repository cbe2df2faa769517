import type { Settings } from '#shared/settings/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';

export type MusicSettings = Settings['music'];

/** The settings of song requests. Its pages change them through here alone. */
export function useMusic() {
  const { updateSetting, saved } = useAppWindow();
  return {
    music: useSetting('music'),
    patch: (change: Partial<MusicSettings>) => updateSetting('music', old => ({ ...old, ...change })),
    /** Before every request that changes them on the server: what was edited a moment ago would undo that. */
    saved,
  };
}
