import { msg } from '../msg.ts';
import type { Rule } from './rules.ts';

/** Why the app posted nothing in a chat, or has no commands for one. */
export const CHAT_RULES: readonly Rule[] = [
  {
    // Nobody signs in to Nightbot under Platforms.
    path: /^\/api\/import\/commands\b/,
    text: /^HTTP 40[13]:/,
    say: msg("Nightbot didn't accept this token. Get a new one from Nightbot, then paste it here."),
  },
  {
    // Some chats can be read without a sign-in, and moderated only with one.
    path: /^\/api\/mod\//,
    text: /^\w+ not connected$/,
    say: msg("{platform} isn't connected. Connect it in Platforms."),
  },
  { text: /^chat events disabled$/, say: msg('Sendaro Bot is off. Turn it on under Sendaro Bot, General.') },
  {
    text: /^platform \S+ disabled$/,
    say: msg('Sendaro Bot is off in that chat. Turn it on under Sendaro Bot, General.'),
  },
  {
    text: /^rate limit: dropped \(kept for answers/,
    say: msg('Left out: this chat takes few messages, and the bot keeps them for answers.'),
  },
  { text: /^rate limit: dropped/, say: msg('Left out: too many messages were waiting to be posted.') },
  {
    text: /^would repeat filtered words$/,
    say: msg('Left out: it would repeat words that your filters remove.'),
  },
];
