import { useAppWindow, useSetting } from '../../../app/state/index.tsx';
import { useStreamAppWords } from '../../../app/useStreamAppWords.ts';
import { ChatSoundsSection } from '../sounds/ChatSoundsSection.tsx';

export default function SoundsTab() {
  const { updateSetting } = useAppWindow();
  return (
    <ChatSoundsSection
      sounds={useSetting('chatSounds')}
      onChange={sounds => updateSetting('chatSounds', sounds)}
      app={useStreamAppWords().name}
    />
  );
}
