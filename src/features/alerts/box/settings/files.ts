import type { AlertBox } from '#shared/alertRules.ts';
import { formatNumber, t } from '../../../../i18n/index.ts';

const MB = 1024 * 1024;
/** All files of the section are saved in one request, which the app takes up to 10 MB of. */
const MOST_TOGETHER = 9 * MB;

/**
 * Why a sound can't be kept in the settings, for the streamer; empty when it can. The app would refuse it
 * only later, while the page shows what nobody hears.
 */
export function fileProblem(address: string, box: AlertBox): string {
  // Written out, three bytes take four letters.
  const size = (address.length * 0.75) / MB;
  if (address.startsWith('data:') && size > 1.001)
    return t('That file is {size} MB. It can be up to 1 MB: pick a smaller one.', {
      size: formatNumber(size, { minimumFractionDigits: 1, maximumFractionDigits: 1 }),
    });
  return JSON.stringify(box).length + address.length > MOST_TOGETHER
    ? t('Your alerts hold as many files as fit. Remove a sound or a picture first.')
    : '';
}
