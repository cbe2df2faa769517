/*
 * Ties the chat sounds section to the stored chatSounds setting and the name of the streaming app,
 * with the overlay's source card below it.
 */
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { ChatSoundsSection } from '../sounds/ChatSoundsSection.tsx';
import { ChatSource } from './TabEnd.tsx';

export default function SoundsTab() {
  const { updateSetting } = useAppWindow();
  return (
    <>
      <ChatSoundsSection
        sounds={useSetting('chatSounds')}
        onChange={sounds => updateSetting('chatSounds', sounds)}
        app={useStreamAppWords().name}
      />
      <ChatSource />
    </>
  );
}
