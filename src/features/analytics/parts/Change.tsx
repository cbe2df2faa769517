import { formatNumber, t } from '../../../i18n/index.ts';
import { gapText, percentText } from '../formats.ts';

const FORMS = {
  count: (value: number) => formatNumber(value),
  gap: gapText,
  percent: percentText,
};

export interface ChangeProps {
  by: number;
  form?: keyof typeof FORMS;
  /** A rise is bad news. */
  isBad?: boolean;
  /** A change below it is neither good nor bad. */
  flat?: number;
  title?: string;
  /** What it is compared with, in small letters. */
  label?: string;
}

/** By how much a number differs from an earlier one. */
export function Change({ by, form = 'count', isBad = false, flat = 0, title, label }: ChangeProps) {
  const isNews = by !== 0 && Math.abs(by) >= flat;
  const [sign, said] = by > 0 ? ['↑', t('up')] : by < 0 ? ['↓', t('down')] : ['•', t('no change')];
  return (
    <span
      className="stats-change"
      data-tone={isNews ? (by > 0 !== isBad ? 'good' : 'bad') : undefined}
      title={title ?? t('vs. previous stream')}
    >
      <span role="img" aria-label={said}>
        {sign}
      </span>{' '}
      {by === 0 ? '0' : FORMS[form](Math.abs(by))} {label && <small>{label}</small>}
    </span>
  );
}
