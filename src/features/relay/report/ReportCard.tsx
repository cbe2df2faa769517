import '../relay.css';
import { SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { ReportBody } from './ReportBody.tsx';
import type { Report } from './report.ts';

/** How a simulcast went; nothing without a report. */
export const ReportCard = ({ report, title }: { report: Report | null | undefined; title?: string }) =>
  report ? (
    <SectionCard title={title ?? t('Your last stream')}>
      <ReportBody report={report} />
    </SectionCard>
  ) : null;
