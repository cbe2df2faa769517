import type { Words } from '#shared/amountWords.ts';
import { formatNumber, t, tp } from '../src/i18n/node.ts';

/** What viewers read, in English. */
export const viewerWords: Words = { t, tp, formatNumber };
