import type { ChatWindow } from '#shared/settings/chatWindows.ts';

/** The viewer lists draw no panel of their own any more. */
const SWITCHES = [
  ...(['showLikesLeaderboard', 'showViewerList', 'showTwitchViewerList', 'showKickViewerList'] as const),
  ...(['showWatchersPanel', 'showStreamStatus', 'showQuickCommands'] as const),
  ...(['showTopGifters', 'showTiktokJoins', 'showSongRequests'] as const),
];

export const hasSidePanels = (settings: ChatWindow) => SWITCHES.some(name => settings[name]);

/** Whether a change switches on a panel that was off. */
export const addsPanel = (old: ChatWindow, change: Partial<ChatWindow>) =>
  SWITCHES.some(name => change[name] && !old[name]);

/** In pixels: below the buttons in the window's corner. */
export const belowControls = ({ edgeY, showInOverlayControls }: ChatWindow) =>
  edgeY + (showInOverlayControls ? 56 : 0);

/** In pixels, of one column. */
export const panelWidth = ({ sidePanelWidth }: ChatWindow) => Math.max(140, sidePanelWidth || 220);

/** The most rows of a list. */
export const mostRows = ({ sidePanelMax }: ChatWindow) => Math.max(1, sidePanelMax || 10);
