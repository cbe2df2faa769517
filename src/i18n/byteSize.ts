/*
 * Writes a byte count in the current language, in steps of 1024.
 */
import { formatNumber, t } from './index.ts';

const KB = 1024;
const MB = KB * KB;
const GB = MB * KB;

/**
 * Minimum and maximum are equal, so exactly 2 MB reads "2.0 MB" and sizes in a list keep the same
 * number of decimals.
 */
const digits = (count: number) => ({ minimumFractionDigits: count, maximumFractionDigits: count });

/** "812 B", "40 KB", "3.2 MB", "1.25 GB", and "3,2 Mo" in French. */
export function byteSize(bytes: number) {
  if (bytes < KB) return t('{size} B', { size: formatNumber(bytes) });
  if (bytes < MB) return t('{size} KB', { size: formatNumber(Math.round(bytes / KB)) });
  if (bytes < GB) return t('{size} MB', { size: formatNumber(bytes / MB, digits(1)) });
  return t('{size} GB', { size: formatNumber(bytes / GB, digits(2)) });
}
