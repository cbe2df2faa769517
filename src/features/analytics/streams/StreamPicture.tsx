/*
 * Shows a stream's thumbnail, or platform icons when there is no address or the image fails to
 * load, and makes it a link to the video when asked to. `addressOf` turns the stored address into
 * one the browser can load; the only state is whether loading failed.
 */
import { CirclePlay, Video } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { PlatformIcon } from '../../../components/controls/index.ts';
import type { PillTone } from '../../../components/controls/props.ts';
import { t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import type { StreamVideo } from './rows.ts';

/**
 * Fills the placeholders in the address; 480 by 270 is 16:9.
 */
const WIDTH = 480;
const HEIGHT = 270;
const ICONS_MAX = 3;

/** Twitch fills in the size; a picture that the app has kept comes from its own server. */
function addressOf(video: StreamVideo | null) {
  // A missing video and an empty address both end as null, which picks the icons.
  const address = video?.thumbnailUrl;
  if (!address) return null;
  if (address.startsWith('/')) return APP_BASE + address;
  // A string pattern replaces its first match only, so this expects one of each:
  // `a-%{width}x%{height}.jpg` becomes `a-480x270.jpg`. An address without placeholders passes
  // unchanged.
  return address.replace('%{width}', String(WIDTH)).replace('%{height}', String(HEIGHT));
}

interface StreamPictureProps {
  video: StreamVideo | null;
  platforms: readonly string[];
  /** Colours what stands in for a picture. */
  tone?: PillTone;
  /** Leads to the video. */
  isLink?: boolean;
  /** Laid over it. */
  children?: ReactNode;
}

/** The video's picture, or else where the stream ran. */
export function StreamPicture({ video, platforms, tone, isLink = false, children }: StreamPictureProps) {
  // Once set, it stays for as long as the component is mounted, so the icons take over and the
  // image is not tried again.
  const [hasFailed, setFailed] = useState(false);
  const address = addressOf(video);
  const content = (
    <>
      {address && !hasFailed ? (
        <img src={address} alt="" loading="lazy" draggable={false} onError={() => setFailed(true)} />
      ) : (
        <span className="stream-no-picture" data-tone={tone}>
          {platforms.slice(0, ICONS_MAX).map(platform => (
            <PlatformIcon key={platform} platform={platform} size={28} />
          ))}
          {platforms.length === 0 && <Video size={28} aria-hidden="true" />}
        </span>
      )}
      {children}
    </>
  );
  // Without a `url` the same content sits in a plain `div`, so the play sign appears only where a
  // click leads somewhere.
  if (!isLink || !video?.url) return <div className="stream-picture">{content}</div>;
  return (
    <a
      className="stream-picture"
      href={video.url}
      target="_blank"
      rel="noreferrer"
      title={t('Watch on Twitch')}
      aria-label={t('Watch on Twitch')}
    >
      {content}
      <CirclePlay className="stream-play" size={44} aria-hidden="true" />
    </a>
  );
}
