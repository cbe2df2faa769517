/*
 * Lists the saved chat of past streams and, on the PC, the folder that holds it. `useChatLogs`
 * reads the location and the streams and keeps one busy flag, and both cards work from that same
 * object. Deleting and moving go through its `run`, which reads both answers again afterwards, so
 * removing one stream also corrects the totals in the folder card. Opening a log is left to the
 * parent through `onView`.
 */
import { Eye, FolderOpen, RefreshCw, Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { SavedChatLog } from '#shared/contract/chatLog.ts';
import {
  CollapsibleCard,
  ConfirmButton,
  howMany,
  MutedText,
  Notice,
} from '../../components/controls/index.ts';
import { placeOf } from '../../components/nav/index.ts';
import { byteSize } from '../../i18n/byteSize.ts';
import { formatNumber, t, tp } from '../../i18n/index.ts';
import { isRemoteMode } from '../../services/address.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { openTab } from '../../services/pageEvents.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { PlatformMark } from '../analytics/index.ts';
import { useMask } from '../streamerMode/index.ts';
import { streamTime } from './streamTime.ts';

/**
 * Used both to ask whether that tab has a place here and to open it, so the link is drawn only
 * where `placeOf` finds one.
 */
const ANALYTICS = 'analyticsStreams';

/** The folder and its streams. Shown on the service's website, the page learns of the streams alone. */
function useChatLogs() {
  // Two separate answers, so the list of streams can be shown without waiting for the location.
  // The figures of the folder card stay blank while this one has no value.
  const place = useAnswer(() => apiRequest('GET /api/datalog/location'));
  const streams = useAnswer(() => apiRequest('GET /api/datalog/streams'));
  // Shared by all rows and the folder card: while one change runs, the other delete buttons and
  // "Change location…" are disabled too.
  const [isBusy, setBusy] = useState(false);
  // Settles when both answers are in, which lets `run` wait for fresh values.
  const refresh = () => Promise.all([place.ask(), streams.ask()]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once; each asks for the newest itself.
  useEffect(() => void refresh(), []);

  // `streams` is null until there is an answer, which keeps "still loading" apart from an empty
  // list. `error` is that of the streams alone, and `isLoading` likewise says nothing of the
  // location.
  return {
    place: place.value,
    streams: streams.value?.streams ?? null,
    error: streams.error,
    isBusy,
    isLoading: streams.isAsking,
    refresh,
    /** One thing at a time, and then everything is read anew. */
    async run(change: () => Promise<unknown>) {
      // The flag stays up through the refresh and not just the change. If it fell earlier, a row
      // that has just been deleted could be clicked again before the new list arrives.
      setBusy(true);
      await change();
      await refresh();
      setBusy(false);
    },
  };
}
/**
 * Taken from the hook itself, so a field added to its result reaches the cards without a second
 * list to keep in step.
 */
type Logs = ReturnType<typeof useChatLogs>;

/**
 * The value is kept from being translated, since it may be a folder path.
 */
function Figure({ label, value }: { label: string; value: string }) {
  return (
    <div>
      <dt className="sd-hint">{label}</dt>
      <dd translate="no">{value}</dd>
    </div>
  );
}

/**
 * Reads `run` from the shared object, so a new location or a full deletion shows in the list of
 * streams as well.
 */
function FolderCard({ logs: { place, streams, isBusy, run } }: { logs: Logs }) {
  // Most of them bear the streamer's name.
  const mask = useMask('path');
  // True only when the list has arrived empty and no bytes are known. While loading,
  // `null?.length` is undefined and not 0, so this is false. An empty list with 10 bytes on disk
  // gives false as well, and deleting stays possible for what is left in the folder.
  const hasNone = streams?.length === 0 && !place?.totalBytes;
  return (
    <CollapsibleCard
      id="dataLogs"
      title={t('Chat logs')}
      summary={place && byteSize(place.totalBytes)}
      hintInline={t(
        "Every stream's chat is saved to disk with full detail. Read it back below, or replay it through your auto-mod filters in Sendaro Bot → Moderation.",
      )}
    >
      <dl className="data-figures">
        <Figure label={t('Streams')} value={formatNumber(place?.streamCount ?? '')} />
        <Figure label={t('On disk')} value={place ? byteSize(place.totalBytes) : ''} />
        <Figure label={t('Folder')} value={place ? mask(place.dir) || '—' : ''} />
      </dl>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          onClick={() =>
            apiPostWithToast('POST /api/datalog/open-folder', {
              failMessage: t('Could not open the chat logs folder'),
            })
          }
        >
          <FolderOpen size={15} aria-hidden="true" />
          {t('Open folder')}
        </button>
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isBusy}
          onClick={() =>
            run(() =>
              apiPostWithToast('POST /api/datalog/pick-location', {
                failMessage: t('Could not change the location'),
              }),
            )
          }
        >
          {t('Change location…')}
        </button>
        <ConfirmButton
          className="ui-btn-ghost"
          disabled={isBusy || hasNone}
          title={hasNone ? t('No chat logs saved yet') : t('Delete all saved chat logs')}
          confirmContent={t('Click to confirm: deletes every chat log. Analytics keeps its own.')}
          onConfirm={() =>
            run(() =>
              apiPostWithToast('POST /api/datalog/clear', {
                failMessage: t('Could not delete the chat logs'),
              }),
            )
          }
        >
          {t('Delete all chat logs')}
        </ConfirmButton>
      </div>
      <p className="sd-hint">
        {t('Changing the location points future logs at the new folder; existing files stay where they are.')}
      </p>
    </CollapsibleCard>
  );
}

interface StreamProps {
  stream: SavedChatLog;
  logs: Logs;
  /**
   * Already bound to this stream by `StreamsCard`, so the row calls it without arguments.
   */
  onView: () => void;
}

/**
 * `isBusy` disables deleting but not viewing, so a log can be opened while another change runs.
 */
function StreamRow({ stream, logs: { isBusy, run }, onView }: StreamProps) {
  const { id, channel, count, bytes, platforms } = stream;
  // An empty `channel` adds nothing, and the name is then the time alone, without a trailing dot.
  // It is also the tooltip, for names too long for the row.
  const name = `${streamTime(stream)}${channel && ` · ${channel}`}`;
  return (
    <li className="data-row">
      <div>
        <b title={name}>{name}</b>
        <span className="sd-hint">
          {tp(count, '{count} msg', '{count} msgs')} · {byteSize(bytes)}
        </span>
      </div>
      <span className="data-platforms">
        {platforms.map(platform => (
          <PlatformMark key={platform} platform={platform} size={16} />
        ))}
      </span>
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={onView}>
        <Eye size={14} aria-hidden="true" />
        {t('View')}
      </button>
      <ConfirmButton
        className="ui-btn-ghost ui-btn-sm"
        disabled={isBusy}
        title={t("Delete this stream's log. Analytics keeps its own.")}
        onConfirm={() =>
          run(() =>
            apiPostWithToast('DELETE /api/datalog/stream/:id', {
              params: { id },
              failMessage: t("Could not delete that stream's log"),
            }),
          )
        }
      >
        <Trash2 size={14} aria-hidden="true" />
      </ConfirmButton>
    </li>
  );
}

/**
 * Draws the rows if there are some, otherwise the text for loading or for an empty list. An error
 * holds back both of those texts, yet it does not hide rows that are still held. "Refresh" reads
 * the location too, so the totals move along with the list.
 */
function StreamsCard({ logs, onView }: { logs: Logs; onView: (stream: SavedChatLog) => void }) {
  const { streams, error, isLoading, refresh } = logs;
  return (
    <CollapsibleCard
      id="dataStreams"
      title={t('Saved streams')}
      summary={streams && howMany(streams.length)}
      hintInline={t('One file per stream, with every platform you were live on.')}
    >
      {placeOf(ANALYTICS) && (
        <MutedText>
          {t("To read a stream's chat next to how it went, open it in Analytics → Streams.")}{' '}
          <button type="button" className="sd-link" onClick={() => openTab(ANALYTICS)}>
            {t('Open Streams')}
          </button>
        </MutedText>
      )}
      {error && (
        <Notice tone="danger">{t('Could not read the chat logs: {error}', { error: error.message })}</Notice>
      )}
      {streams?.length ? (
        <ul className="sd-list data-streams">
          {streams.map(stream => (
            <StreamRow key={stream.id} stream={stream} logs={logs} onView={() => onView(stream)} />
          ))}
        </ul>
      ) : (
        !error && (
          <MutedText center>
            {streams
              ? t('No saved streams yet. They appear here once chat starts flowing during a broadcast.')
              : t('Loading saved streams…')}
          </MutedText>
        )
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          title={t('Check for new logs')}
          disabled={isLoading}
          onClick={refresh}
        >
          <RefreshCw size={14} aria-hidden="true" />
          {t('Refresh')}
        </button>
      </div>
    </CollapsibleCard>
  );
}

/** The saved chat of past streams, and where it lies. */
export function ChatLogs({ onView }: { onView: (stream: SavedChatLog) => void }) {
  // Called once here and handed down. If each card called the hook itself, each would have its own
  // answers and busy flag, and a deletion in one would not show in the other.
  const logs = useChatLogs();
  return (
    <>
      {!isRemoteMode && <FolderCard logs={logs} />}
      <StreamsCard logs={logs} onView={onView} />
    </>
  );
}
