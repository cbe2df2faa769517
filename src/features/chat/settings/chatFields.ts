import type { Settings } from '#shared/settings/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { useAppWindow, useLook } from '../../../live/index.tsx';

/** The colours of the overlay, which every colour of it offers again. */
const PALETTE = [
  'bubbleColor',
  'usernamePillColor',
  'usernameColor',
  'textColor',
  'roleIconBg',
  'keywordColor',
  'bgColor',
  'eventPillBg',
  'eventPillFg',
  'eventPillAltBg',
  'eventPillAltFg',
  'emoteBubbleBg',
] as const;

/** Controls that show what the chat overlay draws, and write into the profile that is being edited. */
export function useChatFields() {
  const { updateSetting } = useAppWindow();
  const edit = (fields: Partial<Settings>) => {
    for (const [name, value] of Object.entries(fields)) updateSetting(name as keyof Settings, value as never);
  };
  return lookFields<Settings>(useLook(), edit, PALETTE);
}
