import { useAppWindow, useSetting } from '../../app/state/index.tsx';
import { useStreamAppWords } from '../../app/useStreamAppWords.ts';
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
