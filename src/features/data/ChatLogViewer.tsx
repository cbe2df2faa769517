/*
 * Shows the saved messages of one stream, a portion at a time, with a search over them. Typed text
 * becomes `search` once it rests, and each new search reads again from offset 0, while "Load more"
 * appends the portion that follows the rows already held. The search goes out with the request,
 * and the page merely marks the found letters in what comes back. `matched` is the total for the
 * current search and decides whether there is more to load.
 */
import { ArrowLeft } from 'lucide-react';
import { memo, useEffect, useState } from 'react';
import type { LoggedMessage, SavedChatLog } from '#shared/contract/chatLog.ts';
import { eventSentence } from '#shared/eventWords.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { foundParts } from '#shared/searchLetters.ts';
import { MutedText, Notice, SectionCard } from '../../components/controls/index.ts';
import { byteSize } from '../../i18n/byteSize.ts';
import { formatNumber, formatTime, pageWords, t, tp } from '../../i18n/index.ts';
import { eventMark } from '../../overlay/eventMarks.ts';
import { apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { useLatest } from '../../services/useLatest.ts';
import { PlatformMark, platformName } from '../analytics/index.ts';
import { streamTime } from './streamTime.ts';

/**
 * The most rows asked for in one request. If 1200 messages match and each answer is full, the
 * requests use offsets 0, 500 and 1000, and the last one brings 200.
 */
const AT_ONCE = 500;
const SEARCH_AFTER_MS = 250;
const CLOCK = { hour: 'numeric', minute: '2-digit', second: '2-digit' } as const;

/** What is typed, once the typing rests. */
function useSettled(text: string) {
  // Starts with the given text, so the first render has a settled value without waiting.
  const [settled, setSettled] = useState(text);
  // Every change of `text` first clears the timer of the one before. Type "h" and then "he" 100 ms
  // later: the timer for "h" is dropped, and "he" settles 250 ms after the last key. The same
  // cleanup stops the timer when the viewer closes.
  useEffect(() => {
    const timer = setTimeout(() => setSettled(text), SEARCH_AFTER_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return settled;
}

/**
 * Relies on the parts alternating, plain text at even places and found text at odd ones. From
 * "he", "ll", "o" only "ll" at place 1 is marked.
 */
const Marked = ({ text, search }: { text: string; search: string }) =>
  foundParts(text, search).map((part, index) => (index % 2 ? <mark key={index}>{part}</mark> : part));

/** What somebody did, or what became of the stream; empty for a line of chat. */
function happenedIn({ platform = '', kind = 'chat', type, ...row }: LoggedMessage) {
  // A row without `kind` counts as chat too, through the default above.
  if (kind === 'chat') return '';
  // Tips of most services were saved under the name of one.
  const eventClass = row.eventClass ?? (type === 'kofi_tip' ? 'tip' : type);
  // `type` and `platform` were taken out of `row`, so they are put back here with '' where they
  // were missing. `eventClass` comes after the spread so that the class worked out above replaces
  // the one in the row.
  const event = { ...row, type: type ?? '', platform, eventClass };
  // The mark is used where no sentence can be made from the event.
  return eventSentence(event, pageWords) || eventMark(event);
}

function Line({ row, search }: { row: LoggedMessage; search: string }) {
  const { platform = '', role, bits } = row;
  // Turned into plain words before `Marked` sees it, so the search letters are looked for in the
  // text as it is shown.
  const text = plainWords({ platform, text: row.text });
  // `||` also passes over an empty or zero `at`. With neither time the row shows a dash.
  const at = row.at || row.timestamp;
  // Empty for chat. When there is a sentence the separate bits figure is left out, so a row with
  // 100 bits shows "100b" only if nothing else was said about it.
  const what = happenedIn(row);
  return (
    <li>
      <time>{at ? formatTime(at, CLOCK) : '—'}</time>
      <span className="sd-hint">
        <PlatformMark platform={platform} size={14} isNamed /> {platform ? platformName(platform) : '?'}
      </span>
      <p translate="no">
        <b dir="auto">
          <Marked text={row.userName || row.user || '?'} search={search} />
        </b>{' '}
        {role && role !== 'everyone' && `[${role}] `}
        {bits && !what ? `${bits}b ` : ''}
        {what && <i>{what} </i>}
        {text && (
          <bdi>
            <Marked text={text} search={search} />
          </bdi>
        )}
      </p>
    </li>
  );
}

/** Thousands of them: no letter that is typed draws them anew. */
const Lines = memo(({ rows, search }: { rows: LoggedMessage[]; search: string }) =>
  rows.map((row, index) => <Line key={index} row={row} search={search} />),
);

/** The saved chat of one stream. */
export function ChatLogViewer({ stream, onBack }: { stream: SavedChatLog; onBack: () => void }) {
  // Follows each key, so the field stays quick; the requests and the marks hang on `search`
  // instead.
  const [typed, setTyped] = useState('');
  // Trimmed after settling, so "hi" and "hi " are the same search and cause no second request, and
  // spaces alone count as no search.
  const search = useSettled(typed).trim();
  // Lets an `addMore` that is still waiting see the present search; its own `search` is fixed at
  // the moment of the click.
  const latestSearch = useLatest(search);
  const [isAdding, setAdding] = useState(false);
  const [moreError, setMoreError] = useState('');
  // Shared by the first portion and the later ones, so both use the same size and search and their
  // offsets fit together. An empty search is sent as `undefined` instead of an empty `q`.
  const read = (offset: number) =>
    apiRequest('GET /api/datalog/stream/:id/messages', {
      params: { id: stream.id },
      query: { limit: AT_ONCE, offset, q: search || undefined },
    });
  const { value, error, isAsking, ask, change } = useAnswer(() => read(0));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each search is another question.
  useEffect(() => {
    // An error from loading more belonged to the previous search, so it goes before the new one is
    // asked.
    setMoreError('');
    void ask();
  }, [ask, search]);

  // Before the first answer there are no rows; the text below tells that apart from an empty log
  // by looking at `value` itself.
  const rows = value?.rows ?? [];
  const matched = value?.matched ?? 0;
  const shown = formatNumber(rows.length);
  async function addMore() {
    setAdding(true);
    setMoreError('');
    try {
      // The number of rows held is the next offset: with 500 on screen, places 0 to 499 are there
      // and the answer begins at 500.
      const next = await read(rows.length);
      // Of another search by now: it has begun from the start.
      if (latestSearch.current !== search) return;
      // The new rows go behind the old ones, keeping the order that the index keys in `Lines` rely
      // on. `matched` is taken from the later answer, so the test for "Load more" uses the newest
      // total.
      change(old => ({ ...old, matched: next.matched, rows: [...old.rows, ...next.rows] }));
    } catch (failure) {
      // This request bypasses `ask`, so its failure needs a state of its own. The rows already
      // loaded stay on screen.
      setMoreError((failure as Error).message);
    } finally {
      // Runs after the early `return` above as well, so the button is freed even when the answer
      // was dropped.
      setAdding(false);
    }
  }

  // The error of the search itself comes first. While either is set, the texts for an empty or
  // loading log are held back.
  const failure = error?.message || moreError;
  const { channel, count, bytes, platforms } = stream;
  return (
    <SectionCard
      title={
        <span className="data-viewer-title">
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            title={t('Back to streams')}
            aria-label={t('Back to streams')}
            onClick={onBack}
          >
            <ArrowLeft size={16} aria-hidden="true" />
          </button>
          <span translate="no">
            {streamTime(stream)}
            {channel && ` · ${channel}`}
          </span>
        </span>
      }
      hintInline={[
        tp(count, '{count} message', '{count} messages'),
        byteSize(bytes),
        platforms.map(platformName).join('/'),
      ].join(' · ')}
    >
      <div className="sd-line">
        <input
          type="search"
          className="ui-input"
          aria-label={t('Search messages or users…')}
          placeholder={t('Search messages or users…')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        {search && (
          <span className="sd-hint" role="status">
            {isAsking ? '…' : tp(matched, '{count} match', '{count} matches')}
          </span>
        )}
      </div>
      {failure && <Notice tone="danger">{failure}</Notice>}
      {rows.length > 0 ? (
        <ul className="data-log" aria-busy={isAsking || undefined}>
          <Lines rows={rows} search={search} />
        </ul>
      ) : (
        !failure && (
          <MutedText center>
            {isAsking || !value
              ? t('Loading messages…')
              : search
                ? t('No messages match “{query}”.', { query: search })
                : t('No messages in this log.')}
          </MutedText>
        )
      )}
      {rows.length > 0 && (
        <div className="data-log-end">
          {rows.length < matched ? (
            <button type="button" className="ui-btn-secondary" disabled={isAdding} onClick={addMore}>
              {isAdding ? t('Loading…') : t('Load more')}
            </button>
          ) : (
            <span className="sd-hint">
              {search
                ? t('{shown} of {total} shown', { shown, total: formatNumber(matched) })
                : t('End of log · {shown} shown', { shown })}
            </span>
          )}
        </div>
      )}
    </SectionCard>
  );
}
