import type { ReportFinding } from '#shared/contract/relayReport.ts';
import { brokeOff, cameLate, ENGLISH, keptDropping, type Words } from '#shared/relay/dropWords.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import type { Report } from './report.ts';

function say(words: Words, report: Report, kind: string) {
  if (kind === 'platform_drops') return keptDropping(words, report.platforms);
  if (kind === 'upload_behind') return cameLate(words, report.platforms);
  const isExplained = report.findings.some(finding => finding.kind === 'kept_out');
  return brokeOff(words, { ...report, sender: report.dropped ?? report.sender }, isExplained);
}

/** In the reader's language, where the relay on this PC has found it. What the service wrote stays as it is. */
export function findingText(report: Report, { kind, text }: ReportFinding) {
  if (say(ENGLISH, report, kind) !== text) return text;
  return say({ t, tp, formatNumber, formatList }, report, kind);
}
