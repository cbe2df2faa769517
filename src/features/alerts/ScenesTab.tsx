/*
 * Connects the editor of custom scenes to their stored section, and gives it the streaming app's
 * own word for a browser source.
 */
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { CustomScenesDock } from './scenes/editor/CustomScenesDock.tsx';

export default function ScenesTab() {
  const { updateSetting, saved } = useAppWindow();
  const { Browser } = useStreamAppWords();
  return (
    <CustomScenesDock
      cfg={useSetting('customScenes')}
      onChange={section => updateSetting('customScenes', section)}
      saved={saved}
      browserSource={Browser}
    />
  );
}
