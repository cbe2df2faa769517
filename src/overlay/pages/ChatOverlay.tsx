/*
 * Draws the chat page from one live source: pills for recent events on top, the chat rows below.
 * `PageProvider` hands the source to the hooks, so the parts that call them must stay inside it.
 * Nothing is drawn until the source has loaded.
 */
import './pages.css';
import { useEffect, useState } from 'react';
import { visibleAlerts } from '../../app/chat/visible.ts';
import { PageProvider, useChatRows, useLive, useLook } from '../../app/state/index.tsx';
import { createSource } from '../../app/state/source.ts';
import { fontStack } from '../fonts.ts';
import { EventPill } from '../pills/EventPill.tsx';
import { ChatRows } from '../rows/ChatRows.tsx';
import { createChatSounds } from '../sounds/index.ts';

const source = createSource({ onChat: createChatSounds({ obsMode: true }) });

/** Events above the chat, each for as long as the streamer set. */
function Alerts() {
  const settings = useLook();
  const alerts = useLive('alerts');
  const [, drawAgain] = useState(0);
  const now = Date.now();
  const shown = visibleAlerts(alerts, settings, now);
  // The oldest pill ends first: seen at 10000 and 12000 with 5000 ms each, the next end is 15000.
  // Without pills `Math.min()` gives Infinity, and no timer is set.
  const nextEnd = Math.min(...shown.map(({ seenAt }) => seenAt)) + (settings.alertDuration || 5000);
  useEffect(() => {
    if (!Number.isFinite(nextEnd)) return;
    // The 20 ms let the end pass before the list is filtered again. That drawing finds a later
    // `nextEnd`, which sets the next timer.
    const timer = setTimeout(() => drawAgain(nextEnd), nextEnd - Date.now() + 20);
    return () => clearTimeout(timer);
  }, [nextEnd]);
  return (
    <div className="overlay-alerts">
      {shown.map(alert => (
        <EventPill key={alert.id} alert={alert} settings={settings} />
      ))}
    </div>
  );
}

function Chat() {
  const settings = useLook();
  return <ChatRows rows={useChatRows()} settings={settings} isClearing={useLive('clearing')} />;
}

function Overlay() {
  const { overlayScale, fontFamily } = useLook();
  // The streamer's look comes with the first answer. Until then there is nothing to show.
  if (!useLive('loaded')) return null;
  return (
    <div className="overlay-page" style={{ zoom: overlayScale, fontFamily: fontStack(fontFamily) }}>
      <Alerts />
      <div className="overlay-chat">
        <Chat />
      </div>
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
