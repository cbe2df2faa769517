/*
 * Loads a stream's chat and shows it as a searchable list that grows on demand. `ChatLog` fetches
 * the rows through `useStreamPart`, runs each text through `plainWords` and hands them to `Lines`
 * if there are some. `Lines` works on the loaded rows alone: it searches all of them but renders
 * only the first `most` matches, and typing sends no request.
 */
import { useDeferredValue, useMemo, useState } from 'react';
import type { TranscriptRow } from '#shared/contract/streamAnalytics.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { searchLetters } from '#shared/searchLetters.ts';
import { MutedText } from '../../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { clockText } from '../../formats.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import { SHOWN_FIRST, ShowMore } from '../../parts/LongList.tsx';
import { ViewerName } from '../../parts/people.tsx';
import { SearchBox } from '../../parts/SearchBox.tsx';
import type { Stream } from '../../stream.ts';

/**
 * Both the limit sent to the server and the mark of a log that was cut: exactly this many rows
 * bring up the hint, since a full answer can't be told from a cut one.
 */
const LINES_MAX = 20_000;

/**
 * `wanted` must have gone through `searchLetters` already, as text and name do here, or the two
 * sides would not compare alike. An empty search returns the same array without a copy.
 */
const found = (rows: readonly TranscriptRow[], wanted: string) =>
  wanted
    ? rows.filter(
        ({ text, user }) => searchLetters(text).includes(wanted) || searchLetters(user).includes(wanted),
      )
    : rows;

function Lines({ rows }: { rows: readonly TranscriptRow[] }) {
  const [query, setQuery] = useState('');
  const [most, setMost] = useState(SHOWN_FIRST);
  // Deferred, so the box stays quick while up to 20,000 rows are searched; trimmed, so a query of
  // spaces alone shows every line.
  const wanted = useDeferredValue(query).trim();
  const kept = useMemo(() => found(rows, searchLetters(wanted)), [rows, wanted]);
  // Kept as a finished element: a key press changes `query` before `wanted`, and React skips an
  // element that is the same object as last time, so the lines aren't rendered again for it.
  const list = useMemo(
    () => (
      <ul className="chat-lines" data-usage-ignore translate="no">
        {kept.slice(0, most).map(({ at, text, ...viewer }, index) => (
          <li key={index}>
            <time>{clockText(at)}</time> <ViewerName {...viewer} /> <bdi>{text}</bdi>
          </li>
        ))}
      </ul>
    ),
    [kept, most],
  );

  return (
    <>
      <div className="sd-line">
        <SearchBox
          label={t('Search messages or users…')}
          placeholder={t('Search messages or users…')}
          value={query}
          onChange={text => {
            setQuery(text);
            // A new search starts from the short list again, or a list opened far before would
            // render just as many matches at each change.
            setMost(SHOWN_FIRST);
          }}
        />
        <span className="sd-hint" role="status">
          {wanted
            ? tp(kept.length, '{count} match', '{count} matches')
            : tp(rows.length, '{count} message', '{count} messages')}
        </span>
      </div>
      {kept.length > 0 ? (
        list
      ) : (
        <MutedText center>{t('No messages match “{query}”.', { query: wanted })}</MutedText>
      )}
      <ShowMore total={kept.length} most={most} onMost={setMost} />
      {rows.length === LINES_MAX && (
        <p className="sd-hint">
          {t('These are the first {count} messages. “Download chat” at the top has all of them.', {
            count: formatNumber(LINES_MAX),
          })}
        </p>
      )}
    </>
  );
}

/** Every line of a stream's chat, with a search. */
export function ChatLog({ stream }: { stream: Stream }) {
  const log = useStreamPart(stream, async query => {
    const range = { ...query, limit: String(LINES_MAX) };
    const { rows } = await apiRequest('GET /api/stream-analytics/transcript', { query: range });
    // Done once on arrival, so the search looks at the same words that the list shows.
    return rows.map(row => ({ ...row, text: plainWords(row) }));
  });
  return (
    <Loaded of={log} waiting={t('Loading the chat…')}>
      {rows =>
        rows.length > 0 ? (
          <Lines rows={rows} />
        ) : (
          <MutedText center>{t('No chat messages were saved for this stream.')}</MutedText>
        )
      }
    </Loaded>
  );
}
