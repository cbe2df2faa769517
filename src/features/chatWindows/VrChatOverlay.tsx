import { ChatWindowPage } from './window/ChatWindowPage.tsx';
import { createChatWindow } from './window/chatWindow.ts';

const chatWindow = createChatWindow('vrChatOverlay');

/** Every chat in one see-through column: over the game, pinned into VR, or as a source. */
export default function VrChatOverlay() {
  return <ChatWindowPage window={chatWindow} />;
}
