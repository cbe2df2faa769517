import './pieces.css';
import { t } from '../../../../i18n/index.ts';

/** Where the button is that starts it all. */
export const ObsControlsPicture = () => (
  <div
    className="guide-obs-controls"
    role="img"
    aria-label={t("OBS's Controls box in the bottom right, with Start Streaming at the top")}
  >
    <span>{t('Controls')}</span>
    <i data-on>{t('Start Streaming')}</i>
    <i>{t('Start Recording')}</i>
    <i>{t('Settings [obs]')}</i>
  </div>
);
