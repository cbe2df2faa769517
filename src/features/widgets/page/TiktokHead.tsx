import { PageHead, standsOn, whoFeeds } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';

/** For an overlay that TikTok's viewers alone bring to life. `says`: what they then see. */
export function TiktokHead({ says }: { says: string }) {
  const { lacks } = whoFeeds({ tiktok: true }, useConnected());
  return (
    <PageHead standing={standsOn(lacks.length > 0 ? t('Empty until TikTok is connected') : says, lacks)} />
  );
}
