/*
 * Shows one stream with steps to its neighbours in the list. OpenStream works out what to compare
 * it with, then hands a recorded stream straight to StreamDetail. A row without a record goes to
 * RebuiltStream, which first asks the server for a summary of that time. Moving about changes
 * nothing here: onOpen tells the caller which key to show.
 */
import { ArrowLeft, ChevronLeft, ChevronRight } from 'lucide-react';
import { IconButton, MutedText } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { useAsked } from '../useAsked.ts';
import { usualPaceAmong } from '../usualPace.ts';
import { TwitchVideoCard } from './platforms/TwitchVideoCard.tsx';
import type { StreamRow } from './rows.ts';
import { StreamDetail, type StreamDetailProps } from './StreamDetail.tsx';
import { StreamHead } from './StreamHead.tsx';
import { useReadNotices } from './useReadNotices.ts';

/**
 * What both ways of drawing a stream need from the list around it, so it is worked out once in
 * OpenStream.
 */
type Around = Pick<StreamDetailProps, 'before' | 'usual'>;

/** A stream that the app only knows by its video and by the chat that it has kept of that time. */
function RebuiltStream({ row, ...around }: Around & { row: StreamRow }) {
  // The span is all that the server gets to rebuild from. Title, video and report come from the
  // row.
  const { startedAt, endedAt, title, video, report } = row;
  const { value, error, isAsking, ask } = useAsked(row.key, async () => {
    const query = { from: String(startedAt), to: String(endedAt) };
    return (await apiRequest('GET /api/stream-analytics/window-summary', { query })).summary;
  });
  // Checked before the value, so a failed request isn't shown as one still running. The video card
  // needs no answer, so it stays.
  if (error) {
    return (
      <>
        <CouldntLoad error={error} isAsking={isAsking} ask={ask} />
        <TwitchVideoCard video={video} />
      </>
    );
  }
  if (!value) return <MutedText center>{t('Rebuilding this stream from your chat history…')}</MutedText>;
  // The row's title and 'twitch' come after the spread and so win over what the summary says.
  const known = {
    ...around,
    stream: { ...value, title, platform: 'twitch' },
    video,
    report,
    isRebuilt: true,
  };
  // Either one is enough: a time with alerts but no chat still gets the full view.
  if (value.chats + value.events > 0) return <StreamDetail {...known} />;
  // Nobody was there to count: zeros would say that nobody wrote.
  return (
    <>
      <StreamHead {...known} isUnseen />
      <MutedText center>
        {t("Sendaro has no chat or alerts from that time: it probably wasn't running.")}
      </MutedText>
      <TwitchVideoCard video={video} />
    </>
  );
}

interface OpenStreamProps {
  /**
   * The caller passes the row itself, so it can be shown even when the search doesn't find it.
   */
  row: StreamRow;
  /** The list as it is searched and sorted, and as a whole. */
  found: readonly StreamRow[];
  shown: readonly StreamRow[];
  /**
   * A key opens that stream; null goes back to the list.
   */
  onOpen: (key: string | null) => void;
  onChanged: () => void;
}

/** One stream in place of the list, and the way to its neighbours. */
export function OpenStream({ row, found, shown, onOpen, onChanged }: OpenStreamProps) {
  const { stream, startedAt, video, report } = row;
  useReadNotices(stream);
  // Rows without a record add an empty array, which flatMap drops. Rebuilt streams are therefore
  // no part of the comparison.
  const streams = shown.flatMap(one => one.stream ?? []);
  // find takes the first match, so this is the nearest earlier stream only while shown runs from
  // newest to oldest. It reads shown, not found, so that a search doesn't change what a stream is
  // compared with.
  const around: Around = {
    before: streams.find(one => !one.isLive && one.startedAt < startedAt) ?? null,
    usual: usualPaceAmong(streams, row),
  };
  // Is -1 when the search leaves this row out; the steps are then not drawn.
  const place = found.findIndex(({ key }) => key === row.key);
  // At either end there is no row at that index, so the button is disabled. For the first of five,
  // place - 1 is -1 and found[-1] is undefined. That check is also what lets onClick read the key
  // without one of its own.
  const step = (to: number) => ({
    disabled: !found[to],
    onClick: () => onOpen(found[to]!.key),
  });
  return (
    <>
      <nav className="stream-steps" aria-label={t('Streams')}>
        <button type="button" className="ui-btn-ghost" onClick={() => onOpen(null)}>
          <ArrowLeft size={15} aria-hidden="true" />
          {t('All streams')}
        </button>
        {place >= 0 && found.length > 1 && (
          <span>
            <span className="sd-hint">
              {t('{n} of {total}', { n: formatNumber(place + 1), total: formatNumber(found.length) })}
            </span>
            <IconButton icon={ChevronLeft} iconSize={16} title={t('Previous stream')} {...step(place - 1)} />
            <IconButton icon={ChevronRight} iconSize={16} title={t('Next stream')} {...step(place + 1)} />
          </span>
        )}
      </nav>
      {stream ? (
        <StreamDetail stream={stream} video={video} report={report} onChanged={onChanged} {...around} />
      ) : (
        <RebuiltStream row={row} {...around} />
      )}
    </>
  );
}
