import { ChatWindowPage } from './window/ChatWindowPage.tsx';
import { createChatWindow } from './window/chatWindow.ts';

const chatWindow = createChatWindow('desktopChatOverlay');

/** The same page for a window beside OBS, set up apart. */
export default function DesktopChatOverlay() {
  return <ChatWindowPage window={chatWindow} />;
}
