/*
 * Stands the switched-on panels in a column on the side that the chat leaves free. After each
 * render it measures whether they fit one above the other. If they don't, and the settings allow
 * it, the column doubles, and the new width goes to `onUsedWidth` so that the chat can make room.
 */
import './panels.css';
import { useLayoutEffect, useRef, useState } from 'react';
import { fontStack } from '../../../overlay/fonts.ts';
import { useWindowSettings } from '../window/chatWindow.ts';
import { belowControls, panelWidth } from './column.ts';
import { QuickCommands } from './QuickCommands.tsx';
import { SongRequests } from './SongRequests.tsx';
import { StreamStatus } from './StreamStatus.tsx';
import { TiktokJoins } from './TiktokJoins.tsx';
import { TopGifters } from './TopGifters.tsx';
import { TopLikers } from './TopLikers.tsx';
import { Watchers } from './Watchers.tsx';

/**
 * Used for measuring and also handed to the styles as `--gap`, so both count with the same number.
 */
const GAP = 10;

/** What a streamer in VR reads beside the chat. `onUsedWidth` hears how much room the chat must leave. */
export function SidePanels({ onUsedWidth }: { onUsedWidth: (width: number) => void }) {
  const { settings } = useWindowSettings();
  const { edgeX, edgeY, alignment, sidePanelsTwoColumns } = settings;
  const column = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [isTooTall, setTooTall] = useState(false);
  // Opposite the chat: any alignment other than 'right' puts the panels on the right.
  const side = alignment === 'right' ? 'left' : 'right';
  const isDouble = sidePanelsTwoColumns && isTooTall;
  // With a panel width of 220, one column takes 220 and two take 220 * 2 + 10 = 450.
  const width = panelWidth(settings) * (isDouble ? 2 : 1) + (isDouble ? GAP : 0);
  // A layout effect, so the chat hears the width before the browser paints. It also runs for a new
  // `onUsedWidth`, so the caller does well to pass a stable function.
  useLayoutEffect(() => onUsedWidth(width), [onUsedWidth, width]);

  // No dependency list, on purpose of the markup below: the panels to observe can change with any
  // render. It settles by itself, as setting the same boolean again changes nothing.
  useLayoutEffect(() => {
    const box = column.current!;
    const panels = [...list.current!.children] as HTMLElement[];
    // Adds the panels up as one column, whatever is drawn now. The sum starts at -GAP because the
    // last panel has no gap after it: three of 100 make 320, not 330.
    const measure = () =>
      setTooTall(panels.reduce((sum, panel) => sum + panel.offsetHeight + GAP, -GAP) > box.clientHeight);
    measure();
    // A panel grows with what it lists.
    const sizes = new ResizeObserver(measure);
    // The column is observed too, since its height changes with the window.
    for (const panel of [box, ...panels]) sizes.observe(panel);
    return () => sizes.disconnect();
  });

  // Only the right side has to clear the buttons: with an `edgeY` of 20 and the buttons shown, the
  // panels start at 76 there, and at 20 on the left.
  const top = side === 'right' ? belowControls(settings) : edgeY;
  return (
    <div
      ref={column}
      className="side-panels"
      data-side={side}
      style={{
        [side]: edgeX,
        top,
        bottom: edgeY,
        width,
        '--gap': `${GAP}px`,
        fontFamily: fontStack(settings.fontFamily),
      }}
    >
      <div ref={list} data-double={isDouble || undefined}>
        {settings.showStreamStatus && <StreamStatus />}
        {settings.showQuickCommands && <QuickCommands />}
        {settings.showWatchersPanel && <Watchers />}
        {settings.showLikesLeaderboard && <TopLikers />}
        {settings.showTopGifters && <TopGifters />}
        {settings.showTiktokJoins && <TiktokJoins />}
        {settings.showSongRequests && <SongRequests />}
      </div>
    </div>
  );
}
