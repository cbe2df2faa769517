/*
 * Lists the words in braces that the bot can fill in, grouped by what sets off the line. The lists
 * build on one another, so an entry added to the common one shows up for timers, viewer replies,
 * commands and ads, but not for warnings.
 */
import { msg } from '#shared/msg.ts';
import type { Token } from '../../../components/controls/index.ts';

/**
 * Marks tokens tied to Twitch; those without platforms carry no such limit.
 */
const TWITCH = ['twitch'];

const anytime: readonly Token[] = [
  { tok: 'channel', desc: msg('Your channel name') },
  { tok: 'count', desc: msg('How often this was posted') },
  { tok: 'uptime', desc: msg('Stream uptime (e.g. 2h 15m)') },
  { tok: 'game', desc: msg('Stream category'), platforms: TWITCH },
  { tok: 'title', desc: msg('Stream title'), platforms: TWITCH },
  { tok: 'time', desc: msg('The time now') },
  { tok: 'date', desc: msg("Today's date") },
  { tok: 'day', desc: msg('The day of the week') },
  { tok: 'random', desc: msg('A random number from 1 to 100') },
];

/** A line that nobody called for has no viewer to name. */
export const TIMER_TOKENS = anytime;

/** What answers a viewer's message. */
export const VIEWER_TOKENS: readonly Token[] = [
  { tok: 'user', desc: msg('The viewer') },
  { tok: 'points', desc: msg("The viewer's points") },
  { tok: 'followage', desc: msg('How long the viewer has followed you'), platforms: TWITCH },
  ...anytime,
];

/**
 * slice(1) drops 'user', which already stands at the head, so it must stay first in VIEWER_TOKENS.
 * That makes 5 entries here plus 11 from there, 16 in all.
 */
export const COMMAND_TOKENS: readonly Token[] = [
  { tok: 'user', desc: msg('The viewer') },
  { tok: 'args', desc: msg('Everything typed after the command') },
  { tok: 'touser', desc: msg('The viewer who is named after the command') },
  { tok: 'arg1', desc: msg('The first word after the command') },
  { tok: 'arg2', desc: msg('The second word after the command') },
  ...VIEWER_TOKENS.slice(1),
];

/**
 * Doesn't include the common tokens, so a warning is offered just these three.
 */
export const WARNING_TOKENS: readonly Token[] = [
  { tok: 'user', desc: msg('The viewer') },
  { tok: 'rule', desc: msg('The filter that caught the message') },
  { tok: 'offense', desc: msg('How many times they broke a rule') },
];

export const AD_TOKENS: readonly Token[] = [
  { tok: 'value', desc: msg('The longest the break can run, in seconds') },
  ...anytime,
];
