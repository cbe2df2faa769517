import { useAppWindow, useSetting } from '../../app/state/index.tsx';
import { useStreamAppWords } from '../../app/useStreamAppWords.ts';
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
