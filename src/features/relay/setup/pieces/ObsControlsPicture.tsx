import './pieces.css';
import { t } from '../../../../i18n/index.ts';

/** Where the button is that starts it all. */
export const ObsControlsPicture = () => (
  <div
    className="guide-obs-controls"
    role="img"
    aria-label={t("OBS's Controls box in the bottom right, with Start Streaming at the top")}
    translate="no"
  >
    <span>Controls</span>
    <i data-on>Start Streaming</i>
    <i>Start Recording</i>
    <i>Settings</i>
  </div>
);
