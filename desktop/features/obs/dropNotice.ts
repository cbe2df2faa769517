import type { Translate } from '#shared/platforms/capabilities.ts';
import type { NoticeRequest } from '../../notices/index.ts';

/** Its notice's key, until OBS sends again or the stream has ended. */
export const OBS_DROP = 'obs:drop';
const COOLDOWN_MS = 10 * 60_000;

/** OBS says it in its own corner only, which nobody looks at while they play. */
export const dropNotice = (t: Translate): NoticeRequest => ({
  kind: 'drop',
  type: 'obs',
  category: 'alert',
  title: t('Your stream dropped'),
  body: t('OBS lost its connection, and tries again by itself.'),
  dedupKey: OBS_DROP,
  cooldownMs: COOLDOWN_MS,
});
