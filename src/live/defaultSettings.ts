import { DEFAULTS, type Settings } from '#shared/settings/index.ts';

const INK = '#141417';
const { settings } = DEFAULTS;

/**
 * What pages draw until the server's settings are there, and what a reset of the chat overlay goes back to. A fresh
 * install stores other colours: they stay until somebody resets them.
 */
export const defaultSettings: Settings = {
  ...settings,
  bubbleColor: INK,
  roleIconBg: INK,
  usernameColor: INK,
  textColor: '#e2e8f0',
  eventPillBg: INK,
  eventPillAltFg: INK,
  emoteBubbleBg: INK,
  emoteOverflowBg: INK,
  events: { ...settings.events, reward: false },
  nowPlaying: { ...settings.nowPlaying, fg: INK, subFg: '#9799bf' },
};
