import { toText } from '#shared/settings/rules.ts';
import type { SendMeta } from '../../platforms/index.ts';
import type { Happening } from './run.ts';

/** On whose account an action posts in chat. Another platform knows nothing of this one's channels. */
export const metaFor = ({ user, platform, channelId }: Happening, target: string): SendMeta => ({
  kind: 'action',
  user: toText(user) || null,
  channelId: (target === platform && toText(channelId)) || undefined,
});
