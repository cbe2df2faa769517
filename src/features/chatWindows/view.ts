import type { View } from '../../services/pageAddress.ts';

export const vrChat = {
  names: ['vrchat', 'vroverlay'],
  load: () => import('./VrChatOverlay.tsx'),
} satisfies View;

export const desktopChat = {
  names: ['desktopchat'],
  load: () => import('./DesktopChatOverlay.tsx'),
} satisfies View;

export default [vrChat, desktopChat];
