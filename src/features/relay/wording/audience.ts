import type { RelayStatus } from '#shared/contract/relay.ts';
import { relayPlatformLabel } from '#shared/relay/presets.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';

type Seen = Pick<RelayStatus, 'direct'> | null;
type Tested = Pick<RelayStatus, 'direct' | 'testHold'> | null;

const labelOf = (platform: string) =>
  platform === 'custom' ? t('Custom server') : t(relayPlatformLabel(platform));
/** Where OBS's own stream is watched, whatever Sendaro does with what it gets; "" for nowhere. */
const watchedOn = (status: Seen) => formatList((status?.direct ?? []).map(labelOf));

/** What a test of the stream is called, and who sees it before the streamer goes live. Without one, the next stream is public. */
export function testAudience(status: Tested) {
  if (!status?.testHold) {
    const text = t('Your next stream is public: your platforms get it as soon as it comes in.');
    return { name: t('Public'), short: text, text };
  }
  const platforms = watchedOn(status);
  return platforms
    ? {
        name: t('Test on {platforms}', { platforms }),
        short: t('{platforms} viewers see this test', { platforms }),
        text: t(
          '{platforms} viewers see this test: OBS streams there itself. Your other platforms get nothing until you go live.',
          { platforms },
        ),
      }
    : {
        name: t('Private test'),
        short: t('Only you see this test'),
        text: t('Only you see this test. Your platforms get nothing until you go live.'),
      };
}

/** Who sees a stream that no platform was added for. */
export function platformlessAudience(status: Seen) {
  const platforms = watchedOn(status);
  return platforms
    ? t(
        "OBS streams to {platforms} itself, and you haven't added another platform, so the copy only shows here.",
        { platforms },
      )
    : t(
        "You haven't added a platform yet, so this is a private test: your stream only shows here, nowhere public.",
      );
}

/** Who sees a stream whatever Sendaro does with it; "" for nobody. */
export function directAudience(status: Seen) {
  const platforms = watchedOn(status);
  return platforms && t('{platforms} viewers see your stream: OBS streams there itself.', { platforms });
}
