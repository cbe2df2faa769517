import type { WindowOptions } from '../shell/index.ts';
import type { WindowSize } from './windowControls.ts';

export interface WindowRow extends WindowOptions {
  /** The page, as the local server names it. */
  path: string;
  /** A size that was asked for is raised to it. */
  smallest?: { width: number; height: number };
  /** Programs that capture windows find them by title, and every page of the app carries the same one. */
  pinnedTitle?: string;
  clickThrough?: boolean;
}

/** Shown over a game: nothing but what the page draws. */
const floating = {
  frame: false,
  transparent: true,
  shadow: false,
  background: '#00000000',
  onTop: true,
  keepRunningInBackground: true,
} as const;

export const WINDOWS = {
  main: {
    path: '/',
    width: 1400,
    height: 880,
    minWidth: 1000,
    minHeight: 650,
    background: '#020617',
  },
  docks: {
    path: '/?view=docks',
    width: 1200,
    height: 760,
    minWidth: 720,
    minHeight: 480,
    background: '#0b1020',
    title: 'Sendaro: Docks',
  },
  vr: {
    ...floating,
    path: '/?view=vrchat&desktop=1',
    width: 760,
    height: 900,
    smallest: { width: 200, height: 200 },
    pinnedTitle: 'VR Chat Overlay',
  },
  desktopChat: {
    path: '/?view=desktopchat&desktop=1',
    width: 480,
    height: 720,
    smallest: { width: 280, height: 280 },
    background: '#0b1020',
    keepRunningInBackground: true,
    pinnedTitle: 'Chat Overlay',
  },
  vrDashboard: {
    ...floating,
    path: '/?view=dashboard',
    width: 380,
    height: 820,
    smallest: { width: 300, height: 300 },
    pinnedTitle: 'Sendaro Dashboard',
  },
  giftAlert: {
    ...floating,
    path: '/?view=giftalert&desktop=1',
    width: 560,
    height: 220,
    smallest: { width: 240, height: 120 },
    pinnedTitle: 'Gift & Sub Alerts',
    clickThrough: true,
  },
  customScenes: {
    ...floating,
    path: '/?view=customscenes&desktop=1',
    width: 1920,
    height: 1080,
    smallest: { width: 400, height: 300 },
    pinnedTitle: 'Custom Scene Overlay',
    clickThrough: true,
  },
} satisfies Record<string, WindowRow>;

/** Stands in for the page of a window that lets clicks through, to hold it by. */
export const MOVING_PAGE = '/?view=movewindow';

export type WindowKind = keyof typeof WINDOWS;

/** Whole pixels out of whatever was asked for; what makes no sense gives the window's own size. */
export function sizeOf(kind: WindowKind, asked: WindowSize) {
  const row: WindowRow = WINDOWS[kind];
  const read = (side: 'width' | 'height') => {
    const pixels = Number(asked[side]);
    const wanted = Number.isFinite(pixels) && pixels !== 0 ? Math.round(pixels) : row[side];
    return Math.max(wanted, row.smallest?.[side] ?? 0);
  };
  return { width: read('width'), height: read('height') };
}
