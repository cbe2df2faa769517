import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { SetupProps } from '../panel.ts';
import { isTrying } from '../useTroubles.ts';
import { StateLine } from './parts.tsx';

/** Until the streamer is live there is nothing to read. */
const isWaiting = ({ state, reason }: ConnectionStatus) =>
  state === 'waiting_for_live' ||
  state === 'waiting_for_broadcast' ||
  state === 'ended' ||
  reason === 'offline';

/** Whether a platform's chat comes in, and if not, what to do about it. */
export function ConnectionLine({
  panel: { statuses, troubles },
  platform,
}: SetupProps & { platform: PlatformId }) {
  const status = statuses[platform];
  if (!status) return null;
  const { state, error } = status;
  if (isWaiting(status)) return <StateLine tone="ready">{t('Ready: starts when you go live')}</StateLine>;
  if (state === 'connected') return <StateLine tone="good">{t('Reading your chat')}</StateLine>;
  if (state !== 'error' && !isTrying(state)) return null;
  const trouble = error || troubles[platform];
  return trouble ? (
    <Notice tone="warning">{trouble}</Notice>
  ) : (
    <StateLine tone="busy">{t('Connecting…')}</StateLine>
  );
}
