import type { Translate } from '#shared/platforms/capabilities.ts';
import type { NoticeRequest } from '../../notices/index.ts';

const COOLDOWN_MS = 10 * 60_000;

/** OBS says it in its own corner only, which nobody looks at while they play. */
export const dropNotice = (t: Translate): NoticeRequest => ({
  kind: 'drop',
  type: 'obs',
  category: 'alert',
  title: t('Your stream dropped'),
  body: t('OBS lost its connection, and tries again by itself.'),
  dedupKey: 'obs:drop',
  cooldownMs: COOLDOWN_MS,
});
