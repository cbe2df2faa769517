/*
 * Connects the alert box editor to its stored section: the settings go in as cfg, and each change
 * is written back under the same key.
 */
import { useAppWindow, useSetting } from '../../app/state/index.tsx';
import { useStreamAppWords } from '../../app/useStreamAppWords.ts';
import { AlertBoxEditor } from './box/settings/AlertBoxEditor.tsx';

export default function AlertBoxPage() {
  const { updateSetting, saved } = useAppWindow();
  const { name } = useStreamAppWords();
  return (
    <AlertBoxEditor
      cfg={useSetting('alertBoxOverlay')}
      onChange={section => updateSetting('alertBoxOverlay', section)}
      saved={saved}
      app={name}
    />
  );
}
