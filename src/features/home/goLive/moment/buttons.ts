import { t } from '../../../../i18n/index.ts';
import type { Facts } from './facts.ts';
import type { MomentAction } from './types.ts';

export const stopButton = (label: string, confirm: string): MomentAction => ({ label, act: 'stop', confirm });
export const endStream = ({ canEnd }: Facts) =>
  canEnd ? stopButton(t('End stream'), t('Click again to end the stream')) : undefined;
/** Where it is ended, for a stream that can't be ended here. */
export const endElsewhere = ({ phone, who }: Facts) =>
  phone ? t('End the stream on your phone') : t('End the stream in {who}', { who });
export const start = (label: string, disabled = false): MomentAction => ({ label, act: 'start', disabled });
/** A chat that needs the streamer keeps no stream from going out. */
export const goAnyway = ({ isObsConnected }: Facts) =>
  isObsConnected ? start(t('Go live anyway')) : undefined;
export const turnOn = (): MomentAction => ({
  label: t('Turn Sendaro on'),
  act: 'platforms',
  view: 'stream',
});
export const morePlatforms = (): MomentAction => ({
  label: t('Go live on more platforms'),
  act: 'platforms',
});
