import './begin.css';
import type { FeedRow } from '../../live/feed.ts';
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

/** From a fresh install to chat on stream. */
export default function FirstRunSetup(props: FirstRunProps) {
  const { sourceChosen } = useSetupChecklist();
  return <div className="begin">{sourceChosen ? <StepsScreen {...props} /> : <SourceScreen />}</div>;
}
