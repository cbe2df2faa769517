/*
 * Draws the tile in which the guide shows a stream: a still of the feed, or glow and grain while
 * there is none, along with children, a tag and the feed's format. The status settles whether
 * something comes in, which of the two feeds is shown and what the format line says. The still
 * comes from useStillPicture, which watches the tile through its ref and is switched on by the
 * state "on".
 */
import './tile.css';
import { type ReactNode, useId, useRef } from 'react';
import { t } from '../../../../i18n/index.ts';
import { type Feeds, feedFormatText, isIncoming, shownFeed } from './feedFormat.ts';
import { useStillPicture } from './useStillPicture.ts';

/** A screen that waits for its picture. */
function FilmGrain() {
  // A filter is looked up by id in the whole document, so two tiles on one page need different
  // ids.
  const id = useId();
  // Steepens the contrast of the noise around the middle: 0.25 comes out as 0.15 and 0.75 as 0.85,
  // while 0, 0.5 and 1 stay as they are.
  const table = { type: 'table', tableValues: '0 .15 .5 .85 1' };
  return (
    <svg className="guide-grain" aria-hidden="true">
      <filter id={id}>
        <feTurbulence type="fractalNoise" baseFrequency="1.25" numOctaves="2" stitchTiles="stitch" />
        <feColorMatrix type="saturate" values="0" />
        <feComponentTransfer>
          <feFuncR {...table} />
          <feFuncG {...table} />
          <feFuncB {...table} />
          <feFuncA type="linear" slope="0" intercept="1" />
        </feComponentTransfer>
      </filter>
      <rect width="100%" height="100%" filter={`url(#${id})`} />
    </svg>
  );
}

interface VideoTileProps {
  /** Null shows no picture. */
  status: Feeds;
  /** While nothing comes in: it waits, or stays dark. */
  idle?: 'wait' | 'off';
  tag?: { text: string; isLive?: boolean };
  children?: ReactNode;
}

/** What the stream looks like right now. */
export function VideoTile({ status, idle = 'wait', tag, children }: VideoTileProps) {
  // A feed that comes in wins over idle. While "on" has no still yet, the tile shows the same
  // grain as "wait"; "off" without a still leaves it bare.
  const state = isIncoming(status) ? 'on' : idle;
  const feed = shownFeed(status);
  const meta = feedFormatText(status?.feeds[feed]);
  const tile = useRef<HTMLDivElement>(null);
  const picture = useStillPicture(tile, feed, state === 'on');
  return (
    <div ref={tile} className="guide-tile" data-state={state}>
      {picture ? (
        <img src={picture} alt={t('What your stream shows right now')} />
      ) : (
        state !== 'off' && (
          <>
            <i className="guide-glow" />
            <FilmGrain />
          </>
        )
      )}
      <div className="guide-tile-over">{children}</div>
      {tag && (
        <span className="guide-tag" data-live={tag.isLive || undefined}>
          <i />
          {tag.text}
        </span>
      )}
      {meta && <span className="guide-meta">{meta}</span>}
    </div>
  );
}
