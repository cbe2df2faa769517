import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { lookFields } from '../../../components/look/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { addsPanel } from '../panels/column.ts';

/** The settings of a chat window: in VR, and beside OBS. */
export type WindowKey = 'vrChatOverlay' | 'desktopChatOverlay';

/** How a chat window looks, and a way to change that. */
export function useWindowSection(section: WindowKey) {
  const { updateSetting } = useAppWindow();
  const settings: ChatWindow = useSetting(section);
  const change = (fields: Partial<ChatWindow>) =>
    updateSetting(section, old => ({
      ...old,
      ...fields,
      // A new install has them folded away, and the window beside OBS no button to bring them back.
      ...(addsPanel(old, fields) && { sidePanelsCollapsed: false }),
    }));
  return { settings, change };
}

/** The same with a control for each value. */
export function useWindowFields(section: WindowKey) {
  const { settings, change } = useWindowSection(section);
  return { settings, change, ...lookFields(settings, change) };
}

export interface WindowCardsProps {
  section: WindowKey;
}
