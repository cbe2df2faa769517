import { useEffect, useRef, useState } from 'react';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { useSetupChecklist } from '../checklist.tsx';
import type { SetupPlatform } from '../platforms.ts';

interface Deps {
  usable: readonly SetupPlatform[];
  /** How many lines have come. */
  lines: number;
  isOnAir: boolean;
}

/**
 * One made-up line on the road of real ones. Tests that it has unlocked are locked again once the streamer is done, goes
 * live or looks elsewhere; the setting remembers that beyond a reload.
 */
export function useTestMessage({ usable, lines, isOnAir }: Deps) {
  const { live, updateGlobalSettings, saved } = useAppWindow();
  const { touch } = useSetupChecklist();
  const isLocked = useSetting('productionMode');
  const [isSending, setSending] = useState(false);
  const [isBlocked, setBlocked] = useState(false);
  const [linesBefore, setLinesBefore] = useState<number | null>(null);
  const isHere = useRef(true);

  function lockAgain() {
    if (live.settings.now().setupTestUnlock) {
      updateGlobalSettings({ productionMode: true, setupTestUnlock: false });
    }
  }
  const latest = useLatest(lockAgain);
  useEffect(() => {
    if (isOnAir) latest.current();
  }, [isOnAir]);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
      latest.current();
    };
  }, []);

  return {
    isLocked,
    isSending,
    isBlocked,
    hasArrived: linesBefore !== null && lines > linesBefore,
    async send() {
      touch();
      setSending(true);
      setBlocked(false);
      setLinesBefore(lines);
      if (isLocked) updateGlobalSettings({ setupTestUnlock: true, productionMode: false });
      const platform = usable[Math.floor(Math.random() * usable.length)]?.key;
      // The app knows of the unlocking by then.
      const isSent =
        (await saved()) &&
        isHere.current &&
        (await apiRequest('POST /api/simulate/chat', { query: { platform } }).then(
          () => true,
          () => false,
        ));
      setBlocked(!isSent);
      setSending(false);
    },
    finish: lockAgain,
  };
}
