import { formatTime, t } from '../../../i18n/index.ts';
import { isRemoteMode } from '../../../services/address.ts';

/** When what a page shows was true, as it gets nothing newer. */
export const seenFrom = (at: number) =>
  t('What you see is from {time}.', { time: formatTime(at, { timeStyle: 'medium' }) });

/** The service's website asks the PC for everything, and hears nothing of the cloud. Elsewhere it is `text`. */
export const silentText = (text: string) => (isRemoteMode ? t("Your PC isn't answering. Retrying…") : text);
