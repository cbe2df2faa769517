/*
 * Maps the last part of each tutorial's address to its title, and derives from those keys the type
 * by which pages name a tutorial. The key is therefore part of an address and not just a name:
 * changing it changes where the tutorial is looked for, while a title can be reworded freely
 * without touching the pages that refer to it.
 */
import { msg } from '#shared/msg.ts';

/** All tutorials on the service's website, by the last part of their address. */
export const TUTORIALS = {
  'get-started-with-sendaro': msg('Get started with Sendaro'),
  'connect-your-platform-accounts': msg('Connect your platform accounts'),
  'read-and-reply-to-every-chat-in-one-place': msg('Read and reply to every chat in one place'),
  'test-your-internet-speed-for-streaming': msg('Test your internet speed for streaming'),
  'stream-a-recorded-video': msg('Stream a recorded video'),
  'see-how-each-platform-did': msg('See how each platform did'),
  'see-your-stream-analytics': msg('See your stream analytics'),
  'add-an-overlay-to-obs': msg('Add an overlay to OBS'),
  'show-chat-on-your-stream': msg('Show chat on your stream'),
  'add-alerts-to-your-stream': msg('Add alerts to your stream'),
  'add-a-goal-bar': msg('Add a goal bar'),
  'add-a-countdown-or-subathon-timer': msg('Add a countdown or subathon timer'),
  'set-up-your-chat-bot': msg('Set up your chat bot'),
  'auto-moderate-your-chat': msg('Auto-moderate your chat'),
  'give-viewers-loyalty-points': msg('Give viewers loyalty points'),
  'run-a-giveaway-in-chat': msg('Run a giveaway in chat'),
  'read-chat-out-loud': msg('Read chat out loud'),
  'take-song-requests-from-chat': msg('Take song requests from chat'),
  'make-channel-point-rewards': msg('Make channel point rewards'),
  'control-sendaro-from-a-stream-deck': msg('Control Sendaro from a Stream Deck'),
  'set-one-stream-title-everywhere': msg('Set one stream title everywhere'),
  'change-your-title-by-game': msg('Change your title by game'),
  'read-past-chat-and-import-bot-commands': msg('Read past chat and import bot commands'),
  'make-a-channel-page': msg('Make a channel page'),
  'change-the-language': msg('Change the language'),
  'report-a-bug': msg('Report a bug'),
  'check-for-updates-and-get-help': msg('Check for updates and get help'),
} as const;

/**
 * Page records take their `tutorial` from this type, so a misspelt key, or one removed from the
 * table while a page still names it, doesn't compile.
 */
export type Tutorial = keyof typeof TUTORIALS;
