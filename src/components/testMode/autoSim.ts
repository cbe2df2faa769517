import { useEffect, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { sendTest } from './sendTest.ts';
import { TEST_ALERT, TEST_CHAT } from './tests.ts';

const CHAT_EVERY_MS = 2200;
const ALERT_EVERY_MS = 8000;

const send = ({ path, what }: { path: string; what: string }) =>
  sendTest({ path, what: t(what), live: false });

/** Random test chat and alerts, until it is switched off or the tests are locked. */
export function useAutoSim(locked: boolean) {
  const [wanted, setWanted] = useState(false);
  if (locked && wanted) setWanted(false);
  const running = wanted && !locked;

  useEffect(() => {
    if (!running) return;
    const timers = [
      setInterval(() => send(TEST_CHAT), CHAT_EVERY_MS),
      // No action of the streamer's should run every few seconds.
      setInterval(() => send({ ...TEST_ALERT, path: `${TEST_ALERT.path}?shownOnly=1` }), ALERT_EVERY_MS),
    ];
    return () => timers.forEach(clearInterval);
  }, [running]);

  return [running, setWanted] as const;
}
