import { useEffect, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { anyTtsAudienceEnabled, ttsEngineOf } from '#shared/speechCatalog.ts';
import { useLive, usePage } from '../../app/state/index.tsx';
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
