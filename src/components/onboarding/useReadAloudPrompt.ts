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
  const isLive = useLive('liveState', state => state?.session.active);
  const [asked, setAsked] = useState(false);
  const [open, setOpen] = useState(false);

  useEffect(() => {
    if (asked || !loaded || isLive === undefined || !onSetupTab) return;
    setAsked(true);
    if (!isLive && !isSetUp(live.settings.now())) setOpen(true);
  }, [asked, loaded, isLive, onSetupTab, live]);

  return { isOpen: open, open: () => setOpen(true), close: () => setOpen(false) };
}
