/*
 * Draws the first step of the video page: the list of videos, the uploads under way, and the ways
 * to add more. Videos come from the library object and uploads from their own, so a file being
 * sent is a separate row below the finished ones. Adding takes one of two paths, depending on
 * whether the relay can play files from where they are: a request that has them picked on the PC,
 * or the browser's file chooser followed by an upload. While a stream plays, a notice compares the
 * ticked videos with what the player has and offers to switch. Requests go through relay.act, and
 * relay.isBusy disables the buttons that add videos or change the playlist.
 */
import { Link, Plus, X } from 'lucide-react';
import { useRef, useState } from 'react';
import type { VideoStatus } from '#shared/contract/video.ts';
import { sentences } from '#shared/sentences.ts';
import { IconButton, Notice } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { byteSize } from '../../../i18n/byteSize.ts';
import { t, tp } from '../../../i18n/index.ts';
import { ProgressBar } from '../ProgressBar.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { LinkImport } from './LinkImport.tsx';
import { playlistChange } from './playlist.ts';
import { Step } from './Step.tsx';
import type { Library } from './useLibrary.ts';
import type { Upload, Uploads } from './useUploads.ts';
import { VideoRow } from './VideoRow.tsx';

/**
 * Some containers and sound formats are named by extension as well, for systems that report no
 * video or audio type for them.
 */
const FILES = 'video/*,audio/*,.mkv,.flv,.avi,.flac,.opus';

/**
 * An upload that failed swaps its progress for the error and gains the dismiss button; one still
 * running can't be dismissed here. Progress runs from 0 to 1, so 0.426 reads as 43%.
 */
function UploadRow({ upload, onDismiss }: { upload: Upload; onDismiss: () => void }) {
  const { name, progress, error } = upload;
  return (
    <li className="video-item">
      <div className="video-row">
        <div>
          <b>{name}</b>
          {error ? (
            <span className="relay-tone" data-tone="danger" role="alert">
              {t('Upload failed: {error}', { error })}
            </span>
          ) : (
            <>
              <span className="relay-tone" data-tone="accent">
                {t('Uploading… {pct}%. Keep this page open.', { pct: Math.round(progress * 100) })}
              </span>
              <ProgressBar value={progress} label={name} />
            </>
          )}
        </div>
        {error && <IconButton small icon={X} title={t('Dismiss')} onClick={onDismiss} />}
      </div>
    </li>
  );
}

/** The ticked videos are others than those that play. */
function PlaylistBar({ relay, video, library }: Omit<LibraryCardProps, 'uploads'>) {
  // wanted holds the ids to send, and leftOut counts ticked videos that can't go along yet. Either
  // a different list or a video left out is enough to show the notice.
  const { wanted, isOther, leftOut } = playlistChange(library.ticked, video.player);
  if (!isOther && leftOut === 0) return null;
  async function use() {
    const answer = await relay.act('POST /api/relay/video/queue', {
      body: { ids: wanted },
      failMessage: t("The playlist wasn't changed"),
    });
    // A falsy answer means the change didn't go through, so success is not announced.
    if (answer) toast(t('Done. The new playlist starts after this video.'), 'info');
  }
  // Either entry can be false, so the notice may hold one sentence or both. With videos left out
  // but the list otherwise the same, it shows without a button.
  const text = [
    isOther && t("Your list is different from what's playing."),
    leftOut > 0 &&
      tp(
        leftOut,
        "{count} ticked video isn't ready yet and will be left out.",
        "{count} ticked videos aren't ready yet and will be left out.",
      ),
  ];
  return (
    <Notice
      action={
        isOther && (
          <button type="button" className="ui-btn ui-btn-sm" disabled={relay.isBusy} onClick={use}>
            {t('Use this playlist next')}
          </button>
        )
      }
    >
      {sentences(text)}
    </Notice>
  );
}

/**
 * While something plays, how to change the playlist matters more than how to add files, so
 * isPlaying is checked first.
 */
function explanation(isPlaying: boolean, isUploaded: boolean) {
  if (isPlaying) {
    return t(
      "Tick, untick or move videos, then use the new playlist. It starts after the video that's playing, so nothing is cut off.",
    );
  }
  return isUploaded
    ? t(
        'Upload videos, or sound files like music or a podcast (they play over their cover art with a moving waveform). Each is made ready once (a few minutes for a long one), so going live is instant.',
      )
    : t(
        'Pick videos on this PC, or sound files like music or a podcast (they play over their cover art with a moving waveform). They stay where they are, and Sendaro makes a stream-ready copy of each, once, so going live is instant.',
      );
}

interface LibraryCardProps {
  relay: RelayState;
  video: VideoStatus;
  library: Library;
  uploads: Uploads;
}

/** The videos to stream, in their order. */
export function LibraryCard({ relay, video, library, uploads }: LibraryCardProps) {
  const { status, isBusy } = relay;
  // Compared with false on purpose: while the status is still null this is undefined, and the card
  // behaves as if the files were on this PC.
  const isUploaded = status?.can.playOwnFiles === false;
  // Without storage the line on used space is left out. Its limit per video is rounded to whole
  // hours, so 43,200 seconds reads as 12 h.
  const { playing, player, maxVideos, storage } = video;
  const [isLinkOpen, setLinkOpen] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const videos = library.library;
  // Ids from both the current queue and the one lined up next, so a row counts as playing in
  // either case. The set is empty when nothing plays, even if the player still lists videos.
  const inStream = new Set(
    playing ? [...(player?.queue ?? []), ...(player?.next ?? [])].map(one => one.id) : [],
  );
  // A maxVideos of 0 or none counts as 50. At the limit both ways of adding are disabled.
  const isFull = videos.length >= (maxVideos || 50);

  // The hidden input at the end of the card does the choosing when files must be uploaded; its
  // change handler takes over from there.
  function pick() {
    if (isUploaded) return chooser.current?.click();
    void relay.act('POST /api/relay/video/pick', { failMessage: t("Those videos weren't added") });
  }
  return (
    <Step
      number={1}
      title={playing ? t('Your playlist') : t('Add your videos')}
      hint={explanation(playing, isUploaded)}
    >
      {videos.length + uploads.uploads.length === 0 && <p className="sd-hint">{t('No videos yet.')}</p>}
      <ul className="video-list">
        {videos.map((one, at) => (
          <VideoRow
            key={one.id}
            video={one}
            library={library}
            isFirst={at === 0}
            isLast={at === videos.length - 1}
            isPlaying={inStream.has(one.id)}
          />
        ))}
        {uploads.uploads.map(upload => (
          <UploadRow key={upload.key} upload={upload} onDismiss={() => uploads.drop(upload.key)} />
        ))}
      </ul>
      {playing && <PlaylistBar relay={relay} video={video} library={library} />}
      <div className="sd-line">
        <button
          type="button"
          className={videos.length > 0 ? 'ui-btn-secondary' : 'ui-btn'}
          disabled={isBusy || isFull}
          onClick={pick}
        >
          <Plus size={14} aria-hidden="true" />
          {t('Add videos')}
        </button>
        <button
          type="button"
          className="ui-btn-ghost"
          disabled={isBusy || isFull}
          aria-expanded={isLinkOpen}
          onClick={() => setLinkOpen(!isLinkOpen)}
        >
          <Link size={14} aria-hidden="true" />
          {t('Add from a link')}
        </button>
      </div>
      {isLinkOpen && <LinkImport relay={relay} onClose={() => setLinkOpen(false)} />}
      {storage && (
        <p className="sd-hint">
          {t('{used} of {limit} used · up to {size} and {hours} h per video', {
            used: storage.usedBytes ? byteSize(storage.usedBytes) : t('{mb} MB', { mb: 0 }),
            limit: byteSize(storage.limitBytes),
            size: byteSize(storage.maxFileBytes),
            hours: Math.round(storage.maxSeconds / 3600),
          })}
        </p>
      )}
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept={FILES}
        onChange={({ target }) => {
          // Copied into an array first, because clearing the input below also empties its
          // selection.
          const files = [...(target.files ?? [])];
          // The same file, chosen again, would be no change to the browser.
          target.value = '';
          // An empty choice starts no upload.
          if (files.length > 0) void uploads.add(files);
        }}
      />
    </Step>
  );
}
