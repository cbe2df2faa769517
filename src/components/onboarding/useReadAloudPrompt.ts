import { useEffect, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { anyTtsAudienceEnabled, ttsEngineOf } from '#shared/speechCatalog.ts';
import { useLive, usePage } from '../../live/index.tsx';
import { ttsSetupDone } from './ttsSetup.ts';

const isSetUp = (settings: Settings) =>
  anyTtsAudienceEnabled(settings) || ttsEngineOf(settings) !== 'native' || ttsSetupDone();

/**
 * Whether the read-aloud setup opens by itself: at the first visit of one of its pages, and never on a live stream.
 * `onSetupTab`: such a page is open.
 */
export function useReadAloudPrompt(onSetupTab: boolean) {
  const { live } = usePage();
  const loaded = useLive('loaded');
  const isLiveKnown = useLive('liveState', state => state !== null);
  const [asked, setAsked] = useState(false);
  const [open, setOpen] = useState(false);

  useEffect(() => {
    if (asked || !loaded || !isLiveKnown || !onSetupTab) return;
    // A session outlives its stream by some minutes, in which many set up what they missed.
    const platforms = Object.values(live.liveState.now()?.platforms ?? {});
    if (platforms.some(platform => platform.live)) return;
    setAsked(true);
    if (!isSetUp(live.settings.now())) setOpen(true);
  }, [asked, loaded, isLiveKnown, onSetupTab, live]);

  return { isOpen: open, open: () => setOpen(true), close: () => setOpen(false) };
}
