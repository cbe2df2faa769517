import { useEffect, useState } from 'react';
import { platformIds } from '#shared/platforms/list.ts';
import type { Settings } from '#shared/settings/index.ts';
import { useLive, usePage } from '../../app/state/index.tsx';

const DONE = 'sendaro.ttsSetup';
/** Engines that speak through a service or program of their own, which the streamer has set up there. */
const OTHER_ENGINES = new Set(['talkmodachi', 'ttsmonster', 'speakerbot']);

function isSetUp({ tts, ttsEngine }: Settings) {
  if (OTHER_ENGINES.has(ttsEngine.toLowerCase())) return true;
  if (platformIds({ kind: 'streaming', feature: 'ttsAudience' }).some(id => tts[id]?.enabled)) return true;
  try {
    return localStorage.getItem(DONE) !== null;
  } catch {
    return false;
  }
}

/**
 * Whether the read-aloud setup opens by itself: at the first visit of one of its pages, and never on a live stream.
 * `onSetupTab`: such a page is open.
 */
export function useReadAloudPrompt(onSetupTab: boolean) {
  const { live } = usePage();
  const loaded = useLive('loaded');
  const [asked, setAsked] = useState(false);
  const [open, setOpen] = useState(false);

  useEffect(() => {
    if (asked || !loaded || !onSetupTab) return;
    setAsked(true);
    const isLive = live.liveState.now()?.session.active ?? false;
    if (!isSetUp(live.settings.now()) && !isLive) setOpen(true);
  }, [asked, loaded, onSetupTab, live]);

  return { isOpen: open, open: () => setOpen(true), close: () => setOpen(false) };
}
