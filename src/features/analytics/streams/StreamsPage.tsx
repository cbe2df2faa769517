/*
 * Runs the list of past streams and the switch to a single one. `useRows` merges the recorded
 * streams, Twitch videos, saved videos and reports into rows; the page leaves out the tiny ones
 * unless asked, then searches and sorts the rest. When `openKey` finds a row, `OpenStream` takes
 * the place of the whole list. Query, sort order and the switch for tiny streams live in the page
 * itself, so they are still set when the user comes back from a stream.
 */
import './streams.css';
import { useCallback, useDeferredValue, useMemo, useState } from 'react';
import { MutedText } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { toast } from '../../../services/toast.ts';
import type { NumbersAsked, Streams } from '../data.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { useTop } from '../parts/useTop.ts';
import { usualPaceAmong } from '../usualPace.ts';
import { OpenStream } from './OpenStream.tsx';
import { findRows, holds, type StreamRow, type StreamSort, streamRows } from './rows.ts';
import { SampleStreams } from './SampleStreams.tsx';
import { StreamCard } from './StreamCard.tsx';
import { StreamTools } from './StreamTools.tsx';
import { useReports } from './useReports.ts';
import { useWantedStream } from './useWantedStream.ts';

/**
 * Gives two lists from the same data: `rows` has everything, `full` lacks the streams marked
 * `tiny`. A row without a `stream`, known only from other sources, stays in both, as
 * `!stream?.tiny` is true for it.
 */
function useRows({ value: streams, deleted }: Streams, { value: numbers }: NumbersAsked) {
  // Only the first stream is checked for being live; the strict comparison turns a list that is
  // empty or not loaded yet into false.
  const reports = useReports(streams?.[0]?.isLive === true);
  return useMemo(() => {
    // The Twitch numbers may be missing or come in a shape without these lists, so each list is
    // looked for by name and falls back to an empty one. The recorded streams then still show.
    const twitch = numbers?.twitch;
    const videos = twitch && 'pastStreams' in twitch ? twitch.pastStreams : [];
    const saved = twitch && 'savedVods' in twitch ? twitch.savedVods : [];
    const rows = streamRows(streams ?? [], videos, saved, reports ?? [], deleted);
    return { rows, full: rows.filter(({ stream }) => !stream?.tiny) };
  }, [streams, deleted, numbers, reports]);
}

/** What each stream is compared with, which no typed letter changes. */
function useUsual(rows: readonly StreamRow[]) {
  // `flatMap` with `?? []` drops rows without a stream from the basis, yet each row gets its own
  // entry in the map. The cards rely on that when they read `usual.get(row.key)!`, so `findRows`
  // must return rows of this same list.
  return useMemo(() => {
    const streams = rows.flatMap(({ stream }) => stream ?? []);
    return new Map(rows.map(row => [row.key, usualPaceAmong(streams, row)]));
  }, [rows]);
}

const Waiting = () => (
  <ul className="stream-grid" aria-label={t('Loading streams…')} aria-busy="true">
    <li className="stream-card" />
    <li className="stream-card" />
    <li className="stream-card" />
    <li className="stream-card" />
  </ul>
);

const NoStreams = () => (
  <>
    <div className="ui-card stream-none">
      <p>{t('No streams yet. Your first one shows up here when you go live.')}</p>
      <button type="button" className="ui-btn" onClick={() => openTab('home')}>
        {t('Go live')}
      </button>
    </div>
    <SampleStreams />
  </>
);

/**
 * Answers true or false instead of passing the error on: a failed request ends in a toast, so the
 * caller needs no `catch`.
 */
async function deleteStream({ stream }: StreamRow) {
  try {
    // A joined stream goes with all its parts: parts 4 and 5 are sent as `[4, 5]`, while a stream
    // without `parts` is sent as its own id alone. The row must have a `stream`.
    const ids = stream!.parts ?? [stream!.id];
    await apiRequest('POST /api/stream-analytics/sessions/bulk-delete', { body: { ids } });
    return true;
  } catch (error) {
    toast(t("Couldn't delete the stream: {error}", { error: (error as Error).message }), 'error');
    return false;
  }
}

interface StreamsPageProps {
  streams: Streams;
  numbers: NumbersAsked;
}

/** All past streams, and one of them in detail. */
export function StreamsPage({ streams, numbers }: StreamsPageProps) {
  const { ask, isAsking, error } = streams;
  const { rows, full } = useRows(streams, numbers);
  // Null stands for the list. Only the key is kept, and the row is looked up anew at each render,
  // so an open stream shows fresh data after a reload.
  const [openKey, setOpenKey] = useState<string | null>(null);
  const [withTiny, setWithTiny] = useState(false);
  const [query, setQuery] = useState('');
  const [sort, setSort] = useState<StreamSort>('date');
  useWantedStream(rows, setOpenKey);
  const top = useTop(openKey);

  const shown = withTiny ? rows : full;
  const usual = useUsual(shown);
  // The box follows each key press at once, while searching may lag a little behind. The count and
  // the text for no matches use `wanted` too, so they agree with the cards on screen.
  const wanted = useDeferredValue(query);
  const found = useMemo(() => findRows(shown, wanted, sort), [shown, wanted, sort]);
  // Loads the list again only after the server has deleted the stream; after a failure the list
  // stays as it is. `useCallback` keeps the function the same for the cards until `ask` changes.
  const remove = useCallback(
    async (row: StreamRow) => {
      if (await deleteStream(row)) void ask();
    },
    [ask],
  );

  // A stream that ends may be joined with the one before it.
  const open = rows.find(row => row.key === openKey || holds(row, Number(openKey)));
  // The lookup goes through `rows`, not `shown`, so a tiny stream can be open while the list hides
  // it. `holds` is what finds the joined row when the old key is no longer a row of its own.
  if (open) {
    return (
      <div ref={top} className="sd-stack stats-page">
        <OpenStream
          key={open.key}
          row={open}
          found={found}
          shown={shown}
          onOpen={setOpenKey}
          onChanged={ask}
        />
      </div>
    );
  }
  // False as soon as there is a list or an error, so a failed first load shows the error without
  // the waiting cards beside it.
  const isLoading = streams.value === null && !error;
  // Counted from the two full lists, not from what is shown, so the button stays to hide them
  // again: 12 rows with 10 in `full` give 2 either way.
  const tiny = rows.length - full.length;
  // With nothing but tiny streams, `shown` is empty: `NoStreams` appears together with the button
  // that reveals them.
  return (
    <div ref={top} className="sd-stack stats-page">
      {error && <CouldntLoad error={error} isAsking={isAsking} ask={ask} />}
      {(isLoading || shown.length > 0) && (
        <StreamTools
          query={query}
          setQuery={setQuery}
          sort={sort}
          setSort={setSort}
          isAsking={isAsking}
          onReload={ask}
        >
          {isLoading
            ? t('Loading…')
            : wanted.trim()
              ? tp(found.length, '{count} match', '{count} matches')
              : tp(found.length, '{count} stream', '{count} streams')}
        </StreamTools>
      )}
      {isLoading && <Waiting />}
      {found.length > 0 && (
        <ul className="stream-grid">
          {found.map(row => (
            <StreamCard
              key={row.key}
              row={row}
              usual={usual.get(row.key)!}
              onOpen={setOpenKey}
              onDelete={remove}
            />
          ))}
        </ul>
      )}
      {found.length === 0 && shown.length > 0 && (
        <div className="stream-none">
          <MutedText center>{t('No streams match “{query}”.', { query: wanted.trim() })}</MutedText>
          <button type="button" className="ui-btn-secondary" onClick={() => setQuery('')}>
            {t('Clear search')}
          </button>
        </div>
      )}
      {shown.length === 0 && !isLoading && !error && <NoStreams />}
      {tiny > 0 && (
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm"
          title={t('Streams under 2 minutes with almost no chat, like a quick test.')}
          onClick={() => setWithTiny(!withTiny)}
        >
          {withTiny
            ? t('Hide very short streams')
            : tp(tiny, '{count} very short stream hidden · Show', '{count} very short streams hidden · Show')}
        </button>
      )}
    </div>
  );
}
