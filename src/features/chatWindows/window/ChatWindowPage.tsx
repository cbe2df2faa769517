import '../../../overlay/narrow.css';
import '../../../overlay/page.css';
import './chatWindow.css';
import { type CSSProperties, useEffect, useMemo, useState } from 'react';
import type { ChatWindow as Settings } from '#shared/settings/chatWindows.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { Toaster } from '../../../components/layers/index.ts';
import { useReadOut } from '../../../live/chat/readOut.ts';
import { PageProvider, useLive } from '../../../live/index.tsx';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { isPreview } from '../../../overlay/useOverlay.ts';
import { pressNothingTwice } from '../../../services/doubleClicks.ts';
import { ActivityCard } from '../cards/ActivityCard.tsx';
import { Banners } from '../cards/Banners.tsx';
import { Supporters } from '../cards/Supporters.tsx';
import { Controls } from '../controls/Controls.tsx';
import { belowControls, hasSidePanels, panelWidth } from '../panels/column.ts';
import { SidePanels } from '../panels/SidePanels.tsx';
import { ActionBar } from '../rows/ActionBar.tsx';
import { ChatList } from './ChatList.tsx';
import {
  type ChatWindow,
  ChatWindowContext,
  useChatWindow,
  useShown,
  useWindowSettings,
} from './chatWindow.ts';
import { samplesFrom } from './samples.ts';
import { visibleRows } from './visibleRows.ts';

/** In pixels. A chat with less room beside the panels stands behind them instead. */
const NARROWEST = 160;

/** Where the column stands, and how much of the page the panels beside it take. */
function placeOf(settings: Settings, panels: number): CSSProperties {
  const { alignment, edgeX, width } = settings;
  const taken = panels + edgeX + 16;
  const beside = panels === 0 ? 2 * edgeX : alignment === 'center' ? 2 * taken : taken + edgeX;
  // All of the page as soon as the first is above 0.
  const behind = `clamp(0px, (${beside + NARROWEST}px - 100%) * 999, 100% - ${2 * edgeX}px)`;
  const side = { right: { right: edgeX }, center: { left: '50%', transform: 'translate(-50%)' } }[
    alignment
  ] ?? {
    left: edgeX,
  };
  return {
    ...side,
    // The newest line must not lie under them.
    top: settings.newestPosition === 'top' ? belowControls(settings) : settings.edgeY,
    bottom: settings.edgeY,
    width: `min(${width}px, max(100% - ${beside}px, ${behind}))`,
  };
}

function focusList() {
  const list = document.querySelector<HTMLElement>('.window-scroll');
  list?.focus({ preventScroll: true });
  return list;
}

/** The same for whoever hears the window. */
function HeardChat() {
  const { feed, support } = useChatWindow();
  const { hiddenUsers } = useWindowSettings().settings;
  const [rows, events] = [useShown(feed.rows), useShown(support)];
  const isHidden = useMemo(() => viewerList(hiddenUsers), [hiddenUsers]);
  useReadOut({
    lines: useMemo(() => rows.filter(row => !isHidden(row)), [rows, isHidden]),
    support: useMemo(() => events.filter(row => !isHidden(row)), [events, isHidden]),
  });
  return null;
}

function Column() {
  const { feed } = useChatWindow();
  const { settings } = useWindowSettings();
  const [chosen, select] = useState<number | null>(null);
  const selected = settings.hoverActionsEnabled ? chosen : null;
  const [usedWidth, setUsedWidth] = useState(0);
  const kept = useShown(feed.rows);
  const isSample = isPreview && kept.length === 0;
  const rows = visibleRows(isSample ? samplesFrom(settings.platforms) : kept, settings, selected);
  const row = rows.find(({ id }) => id === selected);
  const isTop = settings.newestPosition === 'top';
  const showsPanels = hasSidePanels(settings) && !settings.sidePanelsCollapsed;

  const isTakenOff = selected !== null && !row;
  useEffect(() => {
    // A mute takes the buttons beside the row off, too, one of which had the focus.
    if (isTakenOff && document.activeElement === document.body) focusList();
  }, [isTakenOff]);

  /** The focus goes back to the list. Whoever uses the keys goes on with the next line, where this one was taken off. */
  function leave(isGone = false) {
    const list = focusList();
    const at = rows.findIndex(({ id }) => id === selected);
    const next = list?.matches(':focus-visible') && isGone && (rows[at + 1] ?? rows[at - 1]);
    select(next ? next.id : null);
  }

  const cards = [<ActivityCard key="activity" />, <Supporters key="supporters" />];
  return (
    <>
      <div
        // A card that leaves below the chat doesn't go through its last lines.
        className={isTop ? 'window-column' : 'window-column leaves-in-place'}
        data-newest={isTop ? 'top' : 'bottom'}
        data-side={settings.alignment}
        style={{
          ...placeOf(settings, showsPanels ? usedWidth || panelWidth(settings) : 0),
          '--spacing': `${Math.max(0, settings.spacing)}px`,
        }}
      >
        <Banners />
        {isTop && cards.toReversed()}
        <ChatList rows={rows} selected={row?.id ?? null} select={select} />
        {!isTop && cards}
        {row && (
          <ActionBar
            key={row.id}
            row={row}
            scale={settings.actionBarScale}
            close={leave}
            hide={feed.hide}
            remove={feed.remove}
          />
        )}
      </div>
      {showsPanels && <SidePanels onUsedWidth={setUsedWidth} />}
      <SampleTag show={isSample && rows.length > 0} />
      {!isPreview && <HeardChat />}
    </>
  );
}

function Page() {
  const { settings } = useWindowSettings();
  // The buttons beside a chosen line come up where the newest lines were.
  useEffect(pressNothingTwice, []);
  // The streamer's look comes with the first answer. Until then there is nothing to show.
  if (!useLive('loaded')) return null;
  const { showWindowOutline, windowOutlineColor, showInOverlayControls } = settings;
  return (
    <div className="chat-window">
      <Column />
      {showInOverlayControls && <Controls />}
      <Toaster />
      {showWindowOutline && (
        <div className="window-outline" style={{ borderColor: windowOutlineColor || '#25f4ee' }} />
      )}
    </div>
  );
}

export const ChatWindowPage = ({ window }: { window: ChatWindow }) => (
  <PageProvider page={window.page}>
    <ChatWindowContext value={window}>
      <Page />
    </ChatWindowContext>
  </PageProvider>
);
