import { useEffect, useRef } from 'react';
import { useAppWindow, useLive } from '../../../live/index.tsx';

/**
 * Whoever connects YouTube here wants its chat, whose switch is off at first. Answers what notes that a sign-in begins:
 * one that is broken off leaves the switch alone.
 */
export function useYoutubeChat() {
  const { updateConnection } = useAppWindow();
  const { connected } = useLive('youtubeAuth');
  const isExpected = useRef(false);
  useEffect(() => {
    if (!connected || !isExpected.current) return;
    isExpected.current = false;
    void updateConnection('youtube', { enabled: true });
  }, [connected, updateConnection]);
  return () => {
    isExpected.current = !connected;
  };
}
