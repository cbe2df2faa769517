/*
 * Puts the events and the ingest chart of one stream behind a button. A report's health comes in
 * two forms: whole, with samples and events, or short, with counts at most. The button can be
 * labelled from either form, while the timeline needs the whole one. If only the short form is
 * there, opening asks for the reports again and picks out this stream, and the panel shows
 * loading, the error or the timeline.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { AfterStreamReport, ReportHealth } from '#shared/contract/relayReport.ts';
import { countEvents, type EventTone } from '#shared/relay/eventTone.ts';
import { Notice } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { comma, formatTime, t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { relayEventText } from './eventText.ts';
import { IngestChart } from './IngestChart.tsx';
import { droppedSender, type Report } from './report.ts';

const TONES: Record<EventTone, string> = { bad: 'danger', warn: 'warning', ok: 'success', info: 'accent' };

/**
 * Stands in where a short health carries no counts, so the button is then labelled without
 * numbers.
 */
const NOTHING = { events: 0, problems: 0 };

/**
 * The presence of `samples` alone tells the two forms apart, so the short form must never get a
 * field of that name.
 */
const isWhole = (health: NonNullable<Report['health']>): health is ReportHealth => 'samples' in health;

/** The timeline of a stream fills half a megabyte: it comes only once somebody wants to see it. */
async function wholeReport({ startedAt }: Report): Promise<AfterStreamReport> {
  const { reports, current } = await apiRequest('GET /api/relay/reports');
  // The start time is the identity of a stream here. The current one is searched too, and it may
  // be null, hence the `?.`.
  const found = [current, ...reports].find(report => report?.startedAt === startedAt);
  // The message is written for the reader: `useAnswer` hands it on as `error`, and the panel shows
  // it as a notice.
  if (!found) throw new Error(t("That stream's timeline isn't kept any more."));
  return found;
}

function buttonText(health: NonNullable<Report['health']>) {
  // 12 events with 2 problems give "Show the timeline (12 events, 2 problems)". Without problems
  // only the events are named, and without events the brackets go too.
  const { events, problems } = (isWhole(health) ? countEvents(health.events) : health.counts) ?? NOTHING;
  if (events === 0) return t('Show the timeline');
  const count = tp(events, '{count} event', '{count} events');
  const details = problems ? count + comma() + tp(problems, '{count} problem', '{count} problems') : count;
  return t('Show the timeline ({details})', { details });
}

function Timeline({ report, health, who }: { report: Report; health: ReportHealth; who: string }) {
  return (
    <div className="sd-stack">
      <IngestChart
        samples={health.samples}
        sampleMs={health.sampleMs}
        startedAt={report.startedAt}
        who={who}
      />
      <ol className="relay-events">
        {health.events.map((event, at) => {
          const { tone, text } = relayEventText(event, who);
          return (
            <li key={at}>
              <time>{formatTime(event.at, { timeStyle: 'medium' })}</time>
              <span className="sd-dot" data-tone={TONES[tone]} />
              <span>{text}</span>
            </li>
          );
        })}
      </ol>
    </div>
  );
}

/** What happened during a stream, one line after the other, behind a button. */
export function TimelineToggle({ report }: { report: Report }) {
  const [isOpen, setOpen] = useState(false);
  // Nothing is requested here; only `toggle` asks. The hook must stay above the early returns, so
  // that each render calls the same hooks.
  const whole = useAnswer(() => wholeReport(report));
  const { who } = droppedSender(report);
  if (!report.health) return null;
  const health = isWhole(report.health) ? report.health : (whole.value?.health ?? null);
  // A whole timeline with nothing in it gets no button. For a short health this can't be known
  // yet: `health` is null until the answer comes, and the button stays.
  if (health && health.samples.length === 0 && health.events.length === 0) return null;

  function toggle() {
    setOpen(!isOpen);
    // `isOpen` is still the value of this render, so false means that the panel is opening now.
    // With the whole health at hand nothing is asked, but after a failed request, closing and
    // opening tries again.
    if (!isOpen && !health) void whole.ask();
  }
  return (
    <div>
      <button type="button" className="ui-btn-ghost ui-btn-sm" aria-expanded={isOpen} onClick={toggle}>
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        {isOpen ? t('Hide the timeline') : buttonText(health ?? report.health)}
      </button>
      <Collapse show={isOpen} gap={12}>
        {health ? (
          <Timeline report={report} health={health} who={who} />
        ) : whole.error ? (
          <Notice tone="warning">{whole.error.message}</Notice>
        ) : (
          <p className="sd-hint">{t('Loading…')}</p>
        )}
      </Collapse>
    </div>
  );
}
