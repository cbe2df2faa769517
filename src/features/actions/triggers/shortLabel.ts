import { t } from '../../../i18n/index.ts';

const MOST = 24;

/** "Contains (leave empty for every message)" is "Contains" where there is little room. */
export function shortLabel({ label, key }: { label?: string; key: string }): string {
  const whole = (label ? t(label) : key).trim();
  const short = whole
    .replace(/\s*\([^)]*\)\s*/g, ' ')
    .replace(/\s*[—–-]\s.*$/, '')
    .trim();
  return (short || whole).slice(0, MOST);
}
