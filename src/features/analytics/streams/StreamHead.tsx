/*
 * Draws the top of one stream's detail: title, date and length, a recap, notes on where the data
 * stands, and the ways to the video and the chat download. Nothing is fetched or held in state
 * here; all of it follows from the props at each render. `stream` feeds the texts and the download
 * address, while `video`, which may be missing, decides the notes, link and view count that belong
 * to it. `isUnseen` takes away the recap, the rebuilt note and the download.
 */
import { Download, ExternalLink } from 'lucide-react';
import { PlatformIcon, StatusPill } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import { durationText, fullDate } from '../formats.ts';
import { endOf, platformsOf, streamQuery, titleOf } from '../stream.ts';
import { recapText } from './recap.ts';
import { isDeleted } from './rows.ts';
import type { StreamDetailProps } from './StreamDetail.tsx';
import { StreamPicture } from './StreamPicture.tsx';

/** What it was, how it went, and the way to its video and its chat. `isUnseen`: only its video is known. */
export function StreamHead({
  stream,
  video,
  usual,
  isRebuilt,
  isUnseen = false,
}: StreamDetailProps & { isUnseen?: boolean }) {
  // Used twice: as small icons beside the date, and by `StreamPicture` in place of a picture that
  // is missing or fails.
  const platforms = platformsOf(stream);
  // `parts` may be absent; the empty list then hides the note on joined parts, which needs at
  // least two of them.
  const { startedAt, parts = [], isLive } = stream;
  // Builds on the fields that `streamQuery` gives for this stream. `format` comes last, so it wins
  // over a field of the same name, and `URLSearchParams` escapes the values, so the result can go
  // straight behind the `?` of the link.
  const transcript = new URLSearchParams({ ...streamQuery(stream), format: 'text' });
  // The pieces about the video have separate conditions: the button needs a `url`, the view count
  // needs more than 0 views, and the note on a deleted video needs neither.
  return (
    <header className="stream-head">
      <div className="sd-stack">
        <div>
          <h2 dir="auto" data-usage-ignore>
            {isLive && <StatusPill tone="live">{t('Live')}</StatusPill>} {titleOf(stream)}
          </h2>
          <p className="stream-when">
            {fullDate(startedAt)} · {durationText(endOf(stream) - startedAt)}
            {parts.length > 1 && (
              <span title={t('Streams less than 15 minutes apart count as one stream.')}>
                {' · '}
                {tp(parts.length, '{n} part joined', '{n} parts joined', { n: parts.length })}
              </span>
            )}
            {platforms.map(platform => (
              <PlatformIcon key={platform} platform={platform} size={15} />
            ))}
          </p>
        </div>
        {!isUnseen && <p>{recapText(stream, usual)}</p>}
        {isRebuilt && !isUnseen && (
          <p className="sd-hint">
            {t("The app wasn't recording this one: rebuilt from your Twitch video and chat history.")}
          </p>
        )}
        {video && isDeleted(video) && (
          <p className="sd-hint">
            {t('Twitch has deleted this video. Its picture and last view count are kept here.')}
          </p>
        )}
        <div className="sd-line">
          {video?.url && (
            <a className="ui-btn-secondary" href={video.url} target="_blank" rel="noreferrer">
              <ExternalLink size={14} aria-hidden="true" />
              {t('Watch on Twitch')}
            </a>
          )}
          {!isUnseen && (
            <a
              className="ui-btn-secondary"
              href={`${APP_BASE}/api/stream-analytics/transcript?${transcript}`}
              download
              title={t("Download this stream's chat as a text file, with times in UTC")}
            >
              <Download size={14} aria-hidden="true" />
              {t('Download chat')}
            </a>
          )}
          {video && video.viewCount > 0 && (
            <span className="sd-hint">
              {tp(video.viewCount, '{count} video view', '{count} video views')}
            </span>
          )}
        </div>
      </div>
      <StreamPicture video={video} platforms={platforms} isLink />
    </header>
  );
}
