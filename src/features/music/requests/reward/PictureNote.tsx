/*
 * Renders a tip that explains why the picture has to be set on Twitch, with a link to the place.
 */
import { InfoTip } from '../../../../components/controls/index.ts';
import { ExternalLink, fillSlot } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';

/**
 * Opens the list of rewards in the dashboard, not one certain reward.
 */
const DASHBOARD = 'https://dashboard.twitch.tv/viewer-rewards/channel-points/rewards';

/** Twitch takes a picture from the streamer alone. */
export const PictureNote = () => (
  <InfoTip
    text={fillSlot(
      t(
        "Twitch doesn't let other apps set a reward's picture. Upload one in your {x}: it stays when you change the name, cost or color.",
      ),
      <ExternalLink href={DASHBOARD}>{t('Creator Dashboard')}</ExternalLink>,
    )}
  />
);
