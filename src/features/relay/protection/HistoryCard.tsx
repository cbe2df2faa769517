/*
 * Fetches the reports of past streams when the card appears and sums them up: three totals, then
 * the streams that dropped, or a line of good news if none did. Until there is at least one
 * report, a single hint takes their place, and it tells loading, failure and an empty history
 * apart.
 */
import { useEffect } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { formatDateTime, formatNumber, t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { dropsText } from '../report/ReportBody.tsx';
import type { Report } from '../report/report.ts';

/**
 * Limits the list of streams only; the totals above it still count every report.
 */
const MOST = 6;

/**
 * Adds up one numeric field over all reports; an empty list gives 0.
 */
const sum = (reports: readonly Report[], of: 'obsDrops' | 'heldMs') =>
  reports.reduce((total, report) => total + report[of], 0);

function History({ reports }: { reports: readonly Report[] }) {
  const figures = [
    { label: t('Streams'), value: formatNumber(reports.length) },
    { label: t('Drops'), value: formatNumber(sum(reports, 'obsDrops')) },
    { label: t('On your BRB screen'), value: clockTime(sum(reports, 'heldMs')) },
  ];
  // Takes the first six in the order the reports came in. With ten reports of which eight have
  // drops, the list shows six and the totals cover ten. A stream with held time but no drops
  // counts in the totals and isn't listed.
  const dropped = reports.filter(({ obsDrops }) => obsDrops > 0).slice(0, MOST);
  return (
    <>
      <dl className="protection-figures">
        {figures.map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      {dropped.length > 0 ? (
        <ul className="sd-rows">
          {dropped.map(report => (
            <li key={report.startedAt}>
              <div>
                <b>{formatDateTime(report.startedAt)}</b>
                <span className="sd-hint">
                  {dropsText(report)}
                  {report.heldMs > 0 &&
                    `, ${t('viewers saw your BRB screen for {time}', { time: clockTime(report.heldMs) })}`}
                </span>
              </div>
            </li>
          ))}
        </ul>
      ) : (
        <p className="relay-tone" data-tone="success">
          {tp(reports.length, 'No drops in your last stream.', 'No drops in your last {count} streams.')}
        </p>
      )}
    </>
  );
}

/** How often the stream dropped, and whether viewers were held. */
export function HistoryCard() {
  // An answer is looked at before an error, so reports that are there stay on screen.
  const { value, error, ask } = useAnswer(() => apiRequest('GET /api/relay/reports'));
  // `void` keeps the promise from being returned, as React takes what an effect returns for its
  // cleanup.
  useEffect(() => void ask(), [ask]);
  return (
    <SectionCard title={t("How it's been working")}>
      {value && value.reports.length > 0 ? (
        <History reports={value.reports} />
      ) : (
        <p className="sd-hint">
          {value
            ? t(
                'Nothing yet. After your next stream, this shows every time OBS or your internet dropped and how long viewers saw your BRB screen.',
              )
            : error
              ? t("Couldn't load your past streams. Open this page again in a moment.")
              : t('Loading…')}
        </p>
      )}
    </SectionCard>
  );
}
