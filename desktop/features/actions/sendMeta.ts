import { toText } from '#shared/settings/rules.ts';
import { channelIn } from '../../hub/index.ts';
import type { SendMeta } from '../../platforms/index.ts';
import type { Happening } from './run.ts';

/** On whose account an action posts in chat. */
export const metaFor = (message: Happening, target: string, others: readonly string[] = []): SendMeta => ({
  words: { viewer: message, others },
  kind: 'action',
  user: toText(message.user) || null,
  channelId: channelIn(target, message),
});
