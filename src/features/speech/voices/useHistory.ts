import { useEffect, useRef, useState } from 'react';
import { useFrame } from '../../../live/index.tsx';
import { keepHistory, recallHistory, withEnded } from './history.ts';

const SAVE_AFTER_MS = 400;

/** The clips that ended while this page was open, also in earlier visits. */
export function useHistory() {
  const [clips, setClips] = useState(recallHistory);
  const latest = useRef(clips);
  // One write for a burst.
  useEffect(() => {
    latest.current = clips;
    const timer = setTimeout(keepHistory, SAVE_AFTER_MS, clips);
    return () => clearTimeout(timer);
  }, [clips]);
  // The page may go before that.
  useEffect(() => {
    const save = () => keepHistory(latest.current);
    window.addEventListener('pagehide', save);
    return () => {
      window.removeEventListener('pagehide', save);
      save();
    };
  }, []);

  useFrame('tts:speechEnd', ({ item, reason }) => {
    if (item.id) setClips(old => withEnded(old, item, reason));
  });

  return {
    clips,
    clear: () => setClips([]),
    dismiss: (index: number) => setClips(old => old.filter((_, at) => at !== index)),
  };
}
