import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { WindowKey } from './section.ts';

/** What a reset brings back. A fresh install stores another bubble; how the mouse meets the window stays. */
export const resetChatWindow = (
  section: WindowKey,
  { windowClickThrough, eventTypesByPlatform = {} }: ChatWindow,
): ChatWindow => ({
  ...DEFAULTS.settings[section],
  bubbleColor: '#141417',
  bubbleBlur: 0,
  windowClickThrough,
  // Kept until each platform has an empty one.
  eventTypesByPlatform: Object.fromEntries(Object.keys(eventTypesByPlatform).map(id => [id, {}])),
});
