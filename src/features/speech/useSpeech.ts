import type { Settings } from '#shared/settings/index.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';

export type Speech = Settings['nativeTts'];

/** The settings of read-aloud. Its pages change them through here alone. */
export function useSpeech() {
  const { updateSetting, saved } = useAppWindow();

  function changeRules(platforms: readonly string[], patch: Partial<ReadAloudRules>) {
    updateSetting('tts', old => {
      const changed = platforms.map(platform => [platform, { ...old[platform]!, ...patch }]);
      return { ...old, ...Object.fromEntries(changed) };
    });
  }

  return {
    cfg: useSetting('nativeTts'),
    tts: useSetting('tts'),
    writeCfg: (patch: Partial<Speech>) => updateSetting('nativeTts', old => ({ ...old, ...patch })),
    updateTts: (platform: string, patch: Partial<ReadAloudRules>) => changeRules([platform], patch),
    /** The rules that all chats share. */
    patchAll: (patch: Partial<ReadAloudRules>) => changeRules(READ_ALOUD_PLATFORMS, patch),
    /** Sends what waits to be saved: whatever speaks goes by the stored settings. */
    saved,
  };
}
