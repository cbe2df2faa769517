import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { WindowKey } from './section.ts';

/** What a reset brings back: all as newly installed, but for how the mouse meets the window. */
export const resetChatWindow = (
  section: WindowKey,
  { windowClickThrough, eventTypesByPlatform = {} }: ChatWindow,
): ChatWindow => ({
  ...DEFAULTS.settings[section],
  windowClickThrough,
  // Kept until each platform has an empty one.
  eventTypesByPlatform: Object.fromEntries(Object.keys(eventTypesByPlatform).map(id => [id, {}])),
});
