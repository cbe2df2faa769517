import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';

type Status = Partial<Pick<FullRelayStatus, 'youtubeLive'>>;

/** YouTube has the stream, and shows it to nobody. */
export function isHiddenByYoutube({ youtubeLive }: Status) {
  const { waiting = [], auto } = youtubeLive ?? {};
  return !auto?.exposed && (waiting.length > 0 || Boolean(auto?.error));
}

export const isYoutube = ({ platform }: Partial<Pick<RelayDestinationStatus, 'platform'>>) =>
  platform === 'youtube';

/** What YouTube needs the streamer for, in a few words; "" for nothing. */
export function youtubeNeed(status: Status) {
  const { auto, autoStop } = status.youtubeLive ?? {};
  if (auto?.exposed) return t('Anyone can watch you on YouTube');
  if (isHiddenByYoutube(status)) return t("YouTube didn't go live");
  if (auto?.notice) return t('YouTube changed who can watch');
  return autoStop ? t('YouTube will end your broadcast if your stream stops for a minute') : '';
}
