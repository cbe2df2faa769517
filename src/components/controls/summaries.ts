import { formatNumber, t } from '../../i18n/index.ts';

// What a folded card says of itself in its line.

export const onOff = (isOn: boolean) => (isOn ? t('On') : t('Off'));

export const howMany = (count: number) => (count === 0 ? t('None') : formatNumber(count));

export const howManyOn = (on: number, total: number) =>
  t('{on} of {total} on', { on: formatNumber(on), total: formatNumber(total) });
