import { sentences } from '#shared/sentences.ts';
import { Switch } from '../../components/controls/index.ts';
import { askConfirm } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { apiPostWithToast } from '../../services/api.ts';
import type { RelayState } from './state/useRelay.ts';
import { directAudience } from './wording/audience.ts';
import { isLive, isPrivateTest } from './wording/headline.ts';

/** It would try to come back for a while, and be live everywhere once Sendaro is on again. */
async function endSender({ status, act }: RelayState) {
  if (status?.ingestSource === 'video') {
    await act('POST /api/relay/video/stop', { failMessage: t("The stream didn't end") });
  } else if (status?.obsConnected && status.obsPointed) {
    await apiPostWithToast('POST /api/obs/stream/stop', { failMessage: t('OBS did not stop the stream') });
  }
}

/** What the streamer agrees to on air. Where OBS streams by itself, viewers still have it. */
function offQuestion({ status }: RelayState) {
  const isInPlaceOfObs = status?.ingestSource === 'video' || status?.ingestSource === 'phone';
  const stillSeen = !isInPlaceOfObs && directAudience(status);
  return stillSeen
    ? {
        title: t('Turn Sendaro off'),
        body: sentences([stillSeen, t('Your other platforms stop getting your stream at once.')]),
        confirmLabel: t('Turn off'),
      }
    : {
        title: t('End your stream everywhere?'),
        body: t("You're live. Without Sendaro, every platform stops getting your stream at once."),
        confirmLabel: t('End the stream'),
      };
}

/** Turns the whole simulcast on or off. What takes a running stream from viewers asks first. */
export function RelaySwitch({ relay }: { relay: RelayState }) {
  const { settings, status, setRelay, isCloud } = relay;
  const isOn = settings.enabled;
  async function flip(enabled: boolean) {
    const isSure =
      enabled ||
      !isLive(status) ||
      isPrivateTest(status) ||
      (await askConfirm({ ...offQuestion(relay), danger: true }));
    if (!isSure) return;
    if (!enabled && !isCloud && isLive(status)) await endSender(relay);
    void setRelay({ enabled });
  }
  const label = isOn ? t('Turn Sendaro off') : t('Turn Sendaro on');
  return <Switch checked={isOn} title={label} ariaLabel={label} onChange={flip} />;
}
