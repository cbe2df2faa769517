/*
 * Connects the settings page of the alert box to the live settings, reading and writing the same
 * section and passing on how to wait for saving.
 */
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { AlertBoxSettingsPage } from './box/settings/AlertBoxSettingsPage.tsx';

export default function AlertBoxTab() {
  const { updateSetting, saved } = useAppWindow();
  const { name } = useStreamAppWords();
  return (
    <AlertBoxSettingsPage
      cfg={useSetting('alertBoxOverlay')}
      onChange={next => updateSetting('alertBoxOverlay', next)}
      saved={saved}
      app={name}
    />
  );
}
