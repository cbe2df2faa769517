import { useAppWindow, useSetting } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { AlertBoxSettingsPage } from './box/settings/AlertBoxSettingsPage.tsx';

export default function AlertBoxTab() {
  const { updateSetting, saved } = useAppWindow();
  const { name } = useStreamAppWords();
  return (
    <AlertBoxSettingsPage
      cfg={useSetting('alertBoxOverlay')}
      onChange={section => updateSetting('alertBoxOverlay', section)}
      saved={saved}
      app={name}
    />
  );
}
