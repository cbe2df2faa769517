/*
 * Draws the alerts that are still due and redraws when the earliest of them ends. Time passing
 * causes no render by itself, so an effect sets one timer for that end and sets it anew when the
 * end changes.
 */
import './rows.css';
import { useEffect, useState } from 'react';
import { alertsOnScreen } from '../../../live/chat/alertsOnScreen.ts';
import { useLive, useLook } from '../../../live/index.tsx';
import { EventRow } from '../pills/EventRow.tsx';

/** Events above the chat, each for as long as the streamer set. */
export function ChatAlerts() {
  const settings = useLook();
  const alerts = useLive('alerts');
  const [, drawAgain] = useState(0);
  const shown = alertsOnScreen(alerts, settings, performance.now());
  // Without alerts `Math.min` gives Infinity, and no timer is set. A duration of 0 counts as 5000
  // ms.
  const nextEnd = Math.min(...shown.map(({ seenAt }) => seenAt)) + (settings.alertDuration || 5000);
  useEffect(() => {
    if (!Number.isFinite(nextEnd)) return;
    const timer = setTimeout(() => drawAgain(nextEnd), nextEnd - performance.now() + 20);
    return () => clearTimeout(timer);
  }, [nextEnd]);
  return (
    <div className="overlay-alerts">
      {shown.map(alert => (
        <EventRow key={alert.id} alert={alert} settings={settings} />
      ))}
    </div>
  );
}
