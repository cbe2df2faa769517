/*
 * Pairs the names of three views with a dynamic import, so the code of a view is fetched only once
 * its `load` is called.
 */
import type { View } from '../../services/pageAddress.ts';

export const vrChat = {
  names: ['vrchat', 'vroverlay'],
  load: () => import('./VrChatOverlay.tsx'),
} satisfies View;

export const desktopChat = {
  names: ['desktopchat'],
  load: () => import('./DesktopChatOverlay.tsx'),
} satisfies View;

const dashboard = {
  names: ['dashboard', 'vrdashboard'],
  load: () => import('./dashboard/VrDashboard.tsx'),
} satisfies View;

export default [vrChat, desktopChat, dashboard];
