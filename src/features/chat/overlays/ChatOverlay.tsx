/*
 * Draws the live chat as a page for OBS. One source, made when the module loads, is handed to
 * `PageProvider`, and the components inside it read rows, look and state through hooks. That is
 * why the hooks sit in `Overlay` and `Chat` and not in the page component itself. Alerts stand
 * above the chat rows in one column.
 */
import '../../../overlay/page.css';
import { PageProvider, useChatRows, useLive, useLook } from '../../../live/index.tsx';
import { createSource } from '../../../live/source.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { ChatAlerts } from '../rows/ChatAlerts.tsx';
import { ChatRows } from '../rows/ChatRows.tsx';
import { createChatSounds } from '../sounds/index.ts';

const source = createSource({
  onChat: createChatSounds({ obsMode: true }),
  uses: ['settings', 'chat', 'chatRemove', 'clear', 'clearTests', 'liveState'],
});

function Chat() {
  const settings = useLook();
  return <ChatRows rows={useChatRows()} settings={settings} isClearing={useLive('clearing')} />;
}

function Overlay() {
  // These hooks come before the early return below, because React needs the same hooks in the same
  // order on each render.
  const { overlayScale, fontFamily } = useLook();
  const hasSamples = useLive('samples', rows => rows.length > 0);
  const hasChat = useLive('chat', rows => rows.length > 0);
  // The streamer's look comes with the first answer. Until then there is nothing to show.
  if (!useLive('loaded')) return null;
  return (
    <div className="overlay-page" style={{ zoom: overlayScale, fontFamily: fontStack(fontFamily) }}>
      <div className="overlay-column">
        <ChatAlerts />
        <div className="overlay-chat">
          <Chat />
        </div>
      </div>
      <SampleTag show={hasSamples && !hasChat} />
    </div>
  );
}

/** The chat in OBS. */
export default function ChatOverlay() {
  return (
    <PageProvider page={source}>
      <Overlay />
    </PageProvider>
  );
}
