import { msg } from '../msg.ts';
import type { Rule } from './rules.ts';

/** Why the app posted nothing in a chat. */
export const CHAT_RULES: readonly Rule[] = [
  { text: /^chat events disabled$/, say: msg('Sendaro Bot is off. Turn it on under Sendaro Bot, General.') },
  {
    text: /^platform \S+ disabled$/,
    say: msg('Sendaro Bot is off in that chat. Turn it on under Sendaro Bot, General.'),
  },
  { text: /^rate limit: dropped/, say: msg('Left out: too many messages were waiting to be posted.') },
  {
    text: /^would repeat filtered words$/,
    say: msg('Left out: it would repeat words that your filters remove.'),
  },
];
