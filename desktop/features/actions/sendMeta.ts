import { toText } from '#shared/settings/rules.ts';
import type { SendMeta } from '../../platforms/index.ts';
import type { Happening } from './run.ts';

/** On whose account an action posts in chat. Another platform knows nothing of this one's channels. */
export const metaFor = (message: Happening, target: string, others: readonly string[] = []): SendMeta => ({
  words: { viewer: message, others },
  kind: 'action',
  user: toText(message.user) || null,
  channelId: (target === message.platform && toText(message.channelId)) || undefined,
});
