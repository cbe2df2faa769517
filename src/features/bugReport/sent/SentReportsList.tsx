/*
 * Lists sent reports in a section that folds, each with its time, a status pill, its text, its
 * message thread and, once fixed, a line about the fix. The reports belong to the parent, and what
 * a thread gets back from the server goes up through onReports. The section starts closed, opens
 * by itself when a report waits for the streamer, and renders nothing for an empty list.
 */
import { ChevronDown } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { BugReportView } from '#shared/contract/bugReports.ts';
import { sentences } from '#shared/sentences.ts';
import { StatusPill } from '../../../components/controls/index.ts';
import type { PillTone } from '../../../components/controls/props.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { ReportThread } from './ReportThread.tsx';
import { whenText } from './whenText.ts';

/**
 * The labels are only marked for translation here; t turns them into the current language when a
 * pill is drawn.
 */
const BUG_STATUS_LABELS = new Map<string, [label: string, tone: PillTone]>([
  ['open', [msg("We're on it"), 'accent']],
  ['fixed', [msg('Fixed'), 'success']],
  ['closed', [msg('Closed'), 'neutral']],
]);

const ReportText = ({ tried, message }: BugReportView) =>
  tried ? (
    <dl translate="no">
      <dt translate="yes">{t('What you were trying to do')}</dt>
      <dd>{tried}</dd>
      <dt translate="yes">{t('What happened instead')}</dt>
      <dd>{message}</dd>
    </dl>
  ) : (
    <p translate="no">{message}</p>
  );

function fixText({ fixIn, fixedAt, note }: BugReportView) {
  // A part that doesn't apply stays in the list as false. Without fixedAt and with fixIn 'site',
  // the list begins with 'Fixed.', false and "It's live on the website."
  const parts = [
    fixedAt ? t('Fixed {when}.', { when: whenText(fixedAt) }) : t('Fixed.'),
    fixIn === 'app' && t('It comes with the next app update.'),
    fixIn === 'site' && t("It's live on the website."),
    note,
  ];
  return sentences(parts);
}

interface SentReportsListProps {
  reports: readonly BugReportView[];
  onReports: (reports: BugReportView[]) => void;
}

/** What became of the bugs that were reported from this PC. */
export function SentReportsList({ reports, onReports }: SentReportsListProps) {
  const [open, setOpen] = useState(false);
  // Looks for the same value that makes a thread show its answer box at once.
  const isAsked = reports.some(({ waiting }) => waiting === 'them');
  // Once answered, it stays open and says so.
  useEffect(() => {
    // Runs when isAsked changes, not on each render, so the streamer can close the section while a
    // question is still open. A second question arriving meanwhile doesn't open it again.
    if (isAsked) setOpen(true);
  }, [isAsked]);
  // Stands below the hooks, so that their order holds when an empty list fills up.
  if (reports.length === 0) return null;
  return (
    <section className="bug-sent">
      <button type="button" className="sd-collapse-title" aria-expanded={open} onClick={() => setOpen(!open)}>
        {t('Sent from this PC ({count})', { count: reports.length })}
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      <Collapse show={open}>
        <ul>
          {reports.map(report => {
            // A status without an entry serves as its own label: 'merged' would show as that word
            // in a neutral pill.
            const [label, tone] = BUG_STATUS_LABELS.get(report.status) ?? [report.status, 'neutral'];
            return (
              <li key={report.id} className="sd-well sd-stack">
                <div className="sd-line">
                  <time className="sd-hint">{whenText(report.at)}</time>
                  <StatusPill tone={tone}>{t(label)}</StatusPill>
                </div>
                <ReportText {...report} />
                <ReportThread report={report} onReports={onReports} />
                {report.status === 'fixed' && <p className="bug-fixed">{fixText(report)}</p>}
              </li>
            );
          })}
        </ul>
      </Collapse>
    </section>
  );
}
