import type { OwnStep, Step } from '../../hub/index.ts';

/**
 * The steps of every chat line and platform event, in their order. One that no feature has joined with is passed over;
 * after one that answers `END` nothing more happens to the message.
 */
export const CHAT_ROAD = [
  // Nobody judges, compares or counts what nobody sees.
  'unseen',
  'normalize',
  'channel',
  'removal',
  'ring',
  // Nothing but showing is done with what was written to another streamer.
  'foreign',
  'follow',
  'chat-in',
  'followers',
  // Judged before any history is written, which would make every line look like a repeat.
  'first-timer',
  'metrics',
  'stream-analytics',
  'redeem-discovery',
  'audience',
  // Once for all features. What is typed behind a command is judged like any line.
  'commands',
  'bot/automod',
  'greeting',
  'echo',
  // Up to here no page has seen it.
  'show',
  'bot/aimod',
  'webhook-triggers',
  'actions',
  'timers',
  'goals',
  'polls',
  'labels',
  'recent-events',
  'scenes',
  'bot',
  'native-tts/gate',
  'bot/points',
  // A command is never read aloud, whoever answers it.
  'native-tts',
  'bot/command',
  'music',
  'speech',
] as const;

/** A step under any other name doesn't compile. */
export type ChatSteps = { [Name in Exclude<(typeof CHAT_ROAD)[number], OwnStep>]?: Step };
