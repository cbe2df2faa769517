/*
 * Draws a viewer's events as a list and fetches the pages that follow. A chat line shows its text,
 * other events a mark, a value and their wording. `MoreLines` keeps no rows: it hands a new page
 * to `onLines`, and the owner has to add it and pass back a larger `shown`, from which the next
 * request and the button's number follow.
 */
import { valueWords } from '#shared/amountWords.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { writtenWith } from '#shared/eventWords.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { StatusPill } from '../../../components/controls/index.ts';
import { formatDate, formatNumber, pageWords, t } from '../../../i18n/index.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { yearOfOld } from '../formats.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { PlatformMark } from '../parts/PlatformMark.tsx';
import { eventOf } from '../rowEvent.ts';
import { askHistory, type HistoryQuestion, nextPage } from './history.ts';

const WHEN = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;

function Line({ row }: { row: MetricsEventRow }) {
  // `t` is renamed because it would hide the translating function of that name.
  const { at, p, t: type, s } = row;
  const isChat = type === 'chat';
  // The paragraph is left out when this comes back empty.
  const said = isChat
    ? plainWords({ platform: p, text: row.text })
    : writtenWith({ ...eventOf(row), text: row.text });
  return (
    <li className="stats-row">
      <PlatformMark platform={p} size={13} />
      <span className="sd-hint">
        {formatDate(at, { ...WHEN, ...yearOfOld(at) })}
        {isChat && s && <span translate="no"> · @{s}</span>}
      </span>
      {!isChat && <StatusPill dot={false}>{eventMark(eventOf(row))}</StatusPill>}
      {!isChat && <span className="stats-row-end">{valueWords(eventOf(row), pageWords)}</span>}
      {said && (
        <p className="viewer-line" dir="auto" translate="no">
          {said}
        </p>
      )}
    </li>
  );
}

/**
 * `Line` has no state of its own, so the index will do as a key. Pages added at the end leave the
 * earlier keys as they were.
 */
export const Lines = ({ rows }: { rows: readonly MetricsEventRow[] }) => (
  <ul data-usage-ignore>
    {rows.map((row, index) => (
      <Line key={index} row={row} />
    ))}
  </ul>
);

interface MoreLinesProps {
  question: HistoryQuestion;
  /** How many stand above, and how many there are. */
  shown: number;
  total: number;
  /**
   * Gets the new page alone, not the whole list.
   */
  onLines: (rows: readonly MetricsEventRow[]) => void;
}

/** The way to the next page. */
export function MoreLines({ question, shown, total, onLines }: MoreLinesProps) {
  const { error, isAsking, ask } = useAnswer(async () => {
    // Runs only after the request succeeded. After a failure `shown` is unchanged, so asking again
    // fetches the same page.
    onLines((await askHistory(question, shown)).messages);
    return true;
  });
  // Both the number on the button and the test for showing it. While there is an error, the retry
  // of `CouldntLoad` takes the button's place.
  const left = nextPage(total, shown);
  return (
    <>
      {error && <CouldntLoad error={error} isAsking={isAsking} ask={ask} />}
      {left > 0 && !error && (
        <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isAsking} onClick={ask}>
          {isAsking ? t('Loading…') : t('Load {n} more', { n: formatNumber(left) })}
        </button>
      )}
    </>
  );
}
