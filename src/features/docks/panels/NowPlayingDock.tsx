/*
 * Draws the current song and up to five of the queued ones from one live value. The two parts are
 * independent: without a current song a hint is shown, and the queue can still follow it. An empty
 * queue leaves out its heading too.
 */
import { Picture } from '../../../components/controls/images.tsx';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';

/** The song that plays, and the next ones. */
export function NowPlayingDock() {
  const playing = useLive('nowPlaying');
  const current = playing?.current;
  // Nothing may be known yet, and then the queue counts as empty. Of seven queued songs the first
  // five are shown, numbered 1 to 5. Their position is the key, so a song that is queued twice
  // causes no clash.
  const queue = playing?.queue ?? [];
  return (
    <div className="dock-music">
      {current ? (
        <div className="dock-song">
          {current.albumArt && <Picture src={current.albumArt} />}
          <div>
            <strong translate="no">{current.name}</strong>
            <span translate="no">{current.artist}</span>
            {current.requester && (
              <span className="dock-requester">{t('Requested by @{name}', { name: current.requester })}</span>
            )}
          </div>
        </div>
      ) : (
        <p className="sd-hint">
          {t('Nothing playing. The current Spotify track shows here once music starts.')}
        </p>
      )}
      {queue.length > 0 && (
        <>
          <h3>{t('Upcoming')}</h3>
          <ol>
            {queue.slice(0, 5).map(({ name, artist }, index) => (
              <li key={index} translate="no">
                {index + 1}. <bdi>{name}</bdi> <small>{artist}</small>
              </li>
            ))}
          </ol>
        </>
      )}
    </div>
  );
}
