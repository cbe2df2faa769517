import { OVERLAYS_STAY_HERE } from '#shared/otherPc.ts';
import { t } from '../../i18n/index.ts';
import { useObsLink } from '../../live/obsLink.ts';
import { Notice } from '../controls/index.ts';

/** Stands beside the links that OBS is to open, and is nothing where it can. */
export const OtherPcNotice = () =>
  useObsLink().elsewhere && <Notice tone="warning">{t(OVERLAYS_STAY_HERE)}</Notice>;
