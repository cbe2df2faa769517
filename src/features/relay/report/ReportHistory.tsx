/*
 * Asks the relay for the kept reports once it is mounted, and again on a click. The answer holds a
 * list of finished streams and perhaps a current one, which gets its own card above the list. The
 * line about the month and the hint for an empty list wait for an answer, so neither claims "no
 * streams" while the first request runs. An error is shown above whatever answer there is.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import type { AfterStreamReport } from '#shared/contract/relayReport.ts';
import { Notice } from '../../../components/controls/index.ts';
import { BusyIcon } from '../../../components/motion/index.ts';
import { formatDateTime, t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { ReportCard } from './ReportCard.tsx';
import { reportLength } from './report.ts';

function monthText(reports: readonly AfterStreamReport[]) {
  const now = new Date();
  // Midnight on the first of the month in the reader's own time zone. A stream counts by its start
  // alone: one that began on the 31st and ran past midnight belongs to the old month with its full
  // length.
  const begin = new Date(now.getFullYear(), now.getMonth()).getTime();
  const streams = reports.filter(({ startedAt }) => startedAt >= begin);
  const time = clockTime(streams.reduce((sum, report) => sum + reportLength(report), 0));
  return streams.length > 0
    ? tp(
        streams.length,
        '{count} stream this month, {time} in all.',
        '{count} streams this month, {time} in all.',
        { time },
      )
    : t('No streams this month yet.');
}

const dayOf = ({ startedAt }: AfterStreamReport) =>
  formatDateTime(startedAt, { weekday: 'long', month: 'long', day: 'numeric' });

/** How the last streams went on each platform, the newest first. */
export function ReportHistory() {
  const { value, error, isAsking, ask } = useAnswer(() => apiRequest('GET /api/relay/reports'));
  // `void` makes the effect return undefined, because React would take a returned promise for a
  // cleanup function. The effect runs again whenever `ask` is a new function, so it relies on
  // `useAnswer` keeping the same one between renders.
  useEffect(() => void ask(), [ask]);
  // The defaults let the code below read both fields before the first answer. Whether one has come
  // is told by `value`, not by an empty list.
  const { reports = [], current = null } = value ?? {};
  return (
    <div className="sd-stack">
      <div className="relay-between">
        <p className="sd-hint">{value && monthText(reports)}</p>
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm"
          disabled={isAsking}
          onClick={() => void ask()}
        >
          <BusyIcon icon={RefreshCw} busy={isAsking} size={13} />
          {isAsking ? t('Loading…') : t('Refresh')}
        </button>
      </div>
      {error && (
        <Notice tone="danger">{t("Couldn't load your streams: {error}", { error: error.message })}</Notice>
      )}
      <ReportCard report={current} title={t('Live now')} />
      {value && !current && reports.length === 0 && (
        <p className="sd-hint">
          {t(
            'Nothing here yet. After each stream (a minute or longer), this page shows how every platform did: time live, drops and errors.',
          )}
        </p>
      )}
      {reports.map(report => (
        <ReportCard key={report.startedAt} report={report} title={dayOf(report)} />
      ))}
    </div>
  );
}
