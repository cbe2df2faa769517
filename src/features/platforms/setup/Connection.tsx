/*
 * Picks one line about a platform's chat from its status: ready, reading, a warning with the
 * reason, or connecting. It draws nothing for a platform without a status or in a state that needs
 * no words.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { SetupProps } from '../panel.ts';
import { isTrying, isWaiting, unreadReason } from '../useTroubles.ts';
import { StateLine } from './parts.tsx';

/** Whether a platform's chat comes in, and if not, what to do about it. */
export function ConnectionLine({
  panel: { statuses, troubles },
  platform,
}: SetupProps & { platform: PlatformId }) {
  const status = statuses[platform];
  if (!status) return null;
  const { state } = status;
  if (isWaiting(status)) return <StateLine tone="ready">{t('Ready: starts when you go live')}</StateLine>;
  if (state === 'connected') return <StateLine tone="good">{t('Reading your chat')}</StateLine>;
  // Waiting and connected are dealt with above. Of the rest, only an error or a try under way goes
  // on, and a reason from unreadReason then takes the place of "Connecting…".
  if (state !== 'error' && !isTrying(state)) return null;
  const trouble = unreadReason(status, troubles[platform]);
  return trouble ? (
    <Notice tone="warning">{trouble}</Notice>
  ) : (
    <StateLine tone="busy">{t('Connecting…')}</StateLine>
  );
}
