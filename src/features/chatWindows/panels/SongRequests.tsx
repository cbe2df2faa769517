/*
 * Lists the song requests from the live state in the order in which they arrive there, cut to the
 * number of rows that the settings allow. A row falls back step by step where data is lacking: a
 * note for the cover, a set text for the name, and no line at all for the artist or requester.
 */
import { Music, Play } from 'lucide-react';
import { Picture } from '../../../components/controls/images.tsx';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { useWindowSettings } from '../window/chatWindow.ts';
import { mostRows } from './column.ts';
import { Panel } from './Panel.tsx';

/**
 * Tinted with the platform's color. Without one, `undefined` leaves the style out, and the text
 * inherits its color.
 */
function Requester({ platform, name }: { platform: string; name: string }) {
  const { logo, color } = platformDescriptor(platform);
  return (
    <small style={{ color: color ?? undefined }}>
      {logo && <img src={logo} alt="" />}
      {name}
    </small>
  );
}

/** Viewers' songs: the one that plays, and those that wait. */
export function SongRequests() {
  const requests = useLive('musicRequests');
  // At least 1: a `sidePanelMax` of 0 counts as unset and gives 10, while -3 gives 1.
  const most = mostRows(useWindowSettings().settings);
  return (
    <Panel name="songRequests" icon={Music} title={t('Song Requests')}>
      {requests.length === 0 && <p>{t('No requests queued.')}</p>}
      {requests.slice(0, most).map(request => {
        // `queuedAt` is part of the row's key, so the same track requested at two times stays two
        // rows. `playing` only marks a row and doesn't move it to the front.
        const { trackId, trackName, artist, albumArt, requester, platform, playing, queuedAt } = request;
        return (
          <div key={`${trackId} ${queuedAt}`} className="song-request" data-playing={playing || undefined}>
            {albumArt ? (
              <Picture src={albumArt} />
            ) : (
              <span className="song-cover">
                <Music size={14} aria-hidden="true" />
              </span>
            )}
            <div translate="no">
              <b>
                {playing && (
                  <span role="img" title={t('Now playing')} aria-label={t('Now playing')}>
                    <Play size={10} fill="currentColor" />
                  </span>
                )}
                {trackName || t('Unknown track')}
              </b>
              {artist && <span>{artist}</span>}
              {requester && <Requester platform={platform} name={requester} />}
            </div>
          </div>
        );
      })}
    </Panel>
  );
}
