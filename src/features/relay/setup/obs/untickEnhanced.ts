import { t } from '../../../../i18n/index.ts';

/** OBS doesn't start a stream to a server of one's own with it. Its name depends on the service that was set before. */
export const untickEnhanced = () =>
  t('If {enhanced} or {multitrack} is ticked there, untick it: with it, OBS streams to Twitch alone.', {
    enhanced: '**Enhanced Broadcasting**',
    multitrack: '**Multitrack Video**',
  });
