import { toText } from '#shared/settings/rules.ts';
import type { SendMeta } from '../../platforms/index.ts';
import type { Happening } from './run.ts';

/** On whose account an action posts in chat. Another platform knows nothing of this one's channels. */
export const metaFor = (message: Happening, target: string): SendMeta => ({
  kind: 'action',
  user: toText(message.user) || null,
  channelId: (target === message.platform && toText(message.channelId)) || undefined,
  // What viewers buy with points or money is for the streamer's action to judge.
  answers: message.kind === 'event' ? undefined : message,
});
