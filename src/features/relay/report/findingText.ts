import { brokeOff, keptDropping } from '#shared/relay/dropWords.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import type { Report } from './report.ts';

const WORDS = { t, tp, formatNumber, formatList };

/** A finding of this PC's relay in the reader's language; empty for what is shown as it is kept. */
export function findingText(report: Report, kind: string) {
  if (report.ingest.protocol || report.ingest.via === 'phone') return '';
  if (kind === 'platform_drops') return keptDropping(WORDS, report.platforms);
  if (kind !== 'obs_dropped') return '';
  const isExplained = report.findings.some(finding => finding.kind === 'kept_out');
  return brokeOff(WORDS, { ...report, sender: report.dropped ?? report.sender }, isExplained);
}
