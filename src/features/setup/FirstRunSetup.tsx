import './begin.css';
import { useEffect, useState } from 'react';
import type { FeedRow } from '../../live/feed.ts';
import { useLatest } from '../../services/useLatest.ts';
import { useSetupChecklist } from './checklist.tsx';
import type { SetupPlatform } from './platforms.ts';
import { SourceScreen } from './SourceScreen.tsx';
import { StepsScreen } from './StepsScreen.tsx';

export interface FirstRunProps {
  platforms: readonly SetupPlatform[];
  /** The newest lines, whatever the overlay's look hides. */
  chat: readonly FeedRow[];
  /** How many have come. */
  lines: number;
  isOnAir: boolean;
  /** Opens the guide for phones. */
  onGuide: () => void;
}

/** On a running stream a viewer's line proves that it works. What is left stays in the Setup pill. */
function useEndByChat({ chat, isOnAir }: FirstRunProps) {
  const { core, markTested, skip } = useSetupChecklist();
  const [lastBefore] = useState(() => chat.at(-1)?.id ?? -1);
  const isProven = isOnAir && chat.some(({ id, simulated }) => id > lastBefore && !simulated);
  const hasMore = useLatest(core.some(({ key, done }) => key !== 'test' && !done));
  useEffect(() => {
    if (!isProven) return;
    markTested();
    if (hasMore.current) skip();
  }, [isProven, markTested, skip]);
}

/** From a fresh install to chat on stream. */
export default function FirstRunSetup(props: FirstRunProps) {
  const { sourceChosen } = useSetupChecklist();
  useEndByChat(props);
  return <div className="begin">{sourceChosen ? <StepsScreen {...props} /> : <SourceScreen />}</div>;
}
