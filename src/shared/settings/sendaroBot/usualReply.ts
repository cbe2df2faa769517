import type { Words } from '../../amountWords.ts';
import { commands } from './commands.ts';
import { AD_NOTICE } from './index.ts';

const USUAL = new Set([AD_NOTICE, ...Object.values(commands.defaults).map(({ response }) => response)]);

/** What the bot says before anybody has switched or written anything: viewers read it in their language. */
export const usualReply = (reply: string, viewerWords: Pick<Words, 't'>) =>
  USUAL.has(reply) ? viewerWords.t(reply) : reply;
