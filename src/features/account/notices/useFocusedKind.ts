import { useEffect, useState } from 'react';
import { listen } from '../../../services/pageEvents.ts';
import { forget, recall } from '../../../services/stored.ts';

const WANTED = 'notifications:focus';
const DRAWN_MS = 150;
const RIDE_MS = 600;
const FLASH_MS = 2000;

/** The kind of notice that another part of the window leads to: its row comes into view. Answers the one that flashes. */
export function useFocusedKind(isReady: boolean) {
  const [wanted, setWanted] = useState(() => recall(WANTED) ?? '');
  const [flash, setFlash] = useState('');

  useEffect(() => {
    // Not while it is read: a drawing that is given up would take it along.
    forget(WANTED);
    return listen(WANTED, detail => {
      forget(WANTED);
      setWanted(detail?.kind ?? '');
    });
  }, []);

  useEffect(() => {
    if (!wanted || !isReady) return;
    const timer = setTimeout(() => {
      setWanted('');
      const row = document.querySelector(`[data-notify-kind="${CSS.escape(wanted)}"]`);
      row?.scrollIntoView({ behavior: 'smooth', block: 'center' });
      setTimeout(() => {
        const { top, bottom } = row?.getBoundingClientRect() ?? { top: 0, bottom: 0 };
        if (bottom < 0 || top > innerHeight) row?.scrollIntoView({ behavior: 'instant', block: 'center' });
        setFlash(row ? wanted : '');
        setTimeout(setFlash, FLASH_MS, '');
      }, RIDE_MS);
    }, DRAWN_MS);
    return () => clearTimeout(timer);
  }, [wanted, isReady]);
  return flash;
}
