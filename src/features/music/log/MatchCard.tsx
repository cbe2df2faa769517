/*
 * Draws what a request matched, from the loosely typed variables of a music event. Text and
 * numbers are converted before use, and a part that comes out empty mostly takes its markup with
 * it: no link without a page, no separator without an artist or a length. The picture instead
 * falls back to a note icon of the same size, so the layout keeps its shape.
 */
import { Music } from 'lucide-react';
import { useState } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import type { MusicEventVars } from '#shared/contract/music.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';

export const ExplicitMark = () => (
  <abbr translate="no" title={t('Explicit')}>
    E
  </abbr>
);

/** The picture of an album, or a note where there is none. */
export function Cover({ src, size }: { src: string | null; size: number }) {
  // Remembers which address failed instead of a plain yes or no, so a new src gets its own try
  // without any reset.
  const [failed, setFailed] = useState<string | null>(null);
  return src && src !== failed ? (
    <img
      className="music-cover"
      src={src}
      width={size}
      height={size}
      alt=""
      referrerPolicy="no-referrer"
      onError={() => setFailed(src)}
    />
  ) : (
    <span className="music-cover" style={{ width: size, height: size }}>
      <Music size={size / 2.5} aria-hidden="true" />
    </span>
  );
}

function lengthOf(durationMs: unknown) {
  const length = toNumber(durationMs);
  // Under one second counts as no length: 999 gives an empty string, which the card's
  // filter(Boolean) drops along with its dot, while 1000 goes on to clockTime.
  return length >= 1000 ? clockTime(length) : '';
}

/** The song that a request found. */
export function MatchCard({ vars }: { vars: MusicEventVars }) {
  const [track, artist] = [toText(vars.track), toText(vars.artist)];
  const page = toText(vars.spotifyUrl);
  return (
    <div className="sd-well music-found">
      <Cover src={toText(vars.albumArt) || null} size={56} />
      <div>
        <p className="music-matched">
          {t('✓ Spotify matched')} {vars.explicit === true && <ExplicitMark />}
        </p>
        <p translate="no" title={track}>
          <b>{track}</b>
        </p>
        <p className="sd-hint" translate="no">
          {[artist, lengthOf(vars.durationMs)].filter(Boolean).join(' · ')}
        </p>
        <p className="sd-hint">
          {t('query:')} <span translate="no">"{toText(vars.query) || '-'}"</span>
        </p>
      </div>
      {page && (
        <a className="ui-btn-secondary ui-btn-sm" href={page} target="_blank" rel="noopener noreferrer">
          {t('Open ↗')}
        </a>
      )}
    </div>
  );
}
