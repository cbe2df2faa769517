/*
 * Draws one track, either as a plain card with a progress bar or as a capsule with a ring around
 * its picture. The position is estimated between reports of the player and feeds both the bar and
 * the ring. A track that isn't the current one comes with playing set to null and shows no
 * progress. Nearly all lengths are multiplied by one scale from the settings, while colours,
 * corner radius and the requester's look are taken as they are.
 */
import '../../../overlay/narrow.css';
import './nowPlaying.css';
import { type CSSProperties, useEffect, useState } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import type { PlayingTrack, Track } from '#shared/contract/music.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { NowPlaying } from '#shared/settings/nowPlaying.ts';
import { nameForViewers } from '../../../overlay/chatCensor.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { MarqueeText } from './MarqueeText.tsx';
import { EqualizerBars, PausedVeil, ProgressRingAvatar } from './parts.tsx';

const TICK_MS = 250;

/** Counts on between two reports of the player. */
function useProgress(playing: PlayingTrack | null) {
  // With no playing track the defaults apply: nothing counts, and the result is 0.
  const { id, isPlaying = false, progressMs = 0, durationMs = 0 } = playing ?? {};
  const [position, setPosition] = useState(progressMs);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another track starts anew, even from the same place.
  useEffect(() => {
    // Each tick adds the whole time since this moment to the reported position, instead of adding
    // 250 ms to the last value. Late or skipped ticks therefore don't add up to an error: a report
    // of 60000 reads 61500 after one and a half seconds, however many ticks ran.
    const since = performance.now();
    // Jumps to the reported place at once, which also covers a paused track, for which no timer
    // starts.
    setPosition(progressMs);
    if (!isPlaying) return;
    const timer = setInterval(() => setPosition(progressMs + performance.now() - since), TICK_MS);
    return () => clearInterval(timer);
  }, [id, isPlaying, progressMs, durationMs]);
  // The timer keeps running past the end until the next report comes, so the cap stops the time
  // and the bar at the full length.
  return Math.min(position, durationMs);
}

export type RequesterLook = Pick<ChatLook, 'usernamePillColor' | 'usernameColor' | 'usernameFontSize'> &
  Pick<Settings, 'censor'>;

interface NowPlayingCardProps {
  track: Track;
  /** The same track while it is the current one. */
  playing: PlayingTrack | null;
  settings: NowPlaying;
  /** The chat's look, which the requester's name wears. */
  chat: RequesterLook;
}

/** One track: picture, progress, title and whoever asked for it. */
export function NowPlayingCard({ track, playing, settings: s, chat }: NowPlayingCardProps) {
  const position = useProgress(playing);
  // Guards the division for a track without a length. At 50000 of 200000 ms this gives 25.
  const percent = track.durationMs > 0 ? (position / track.durationMs) * 100 : 0;
  // Not simply the opposite of isPlaying: for a track that isn't current both are false, so it
  // gets neither the paused veil nor moving bars.
  const isPaused = playing !== null && !playing.isPlaying;
  const isPlaying = playing?.isPlaying ?? false;
  const isCapsule = s.theme === 'capsule';
  // A size of 0 falls back to 1, since it would otherwise shrink every scaled length to nothing.
  const k = s.size || 1;
  const padding = s.padding * k;
  const artSize = (isCapsule ? 44 : 52) * k;
  // Keeps the address of the picture that failed, so another album's picture is tried again. Once
  // art is null, the card lays itself out as if there were no picture, with wider padding at the
  // start.
  const [lostArt, setLostArt] = useState<string | null>(null);
  const art = s.showAlbumArt && track.albumArt !== lostArt ? track.albumArt : null;
  const loseArt = () => setLostArt(track.albumArt);
  // Text stands further in than a picture: the edge is round.
  const end = padding + 12 * k;
  // With a padding of 10 and a scale of 1, end is 22 and start is 10 beside a picture, or 22
  // without one. Both also go into --least, which is what remains of 280 pixels for the text: 280
  // - 10 - 22 - (52 + 12) = 184 with a picture.
  const start = art ? padding : end;
  const text = (size: number, color: string): CSSProperties => ({ fontSize: size * k, color });

  // Title, artist and requester are passed as one string, because a single lang attribute covers
  // the whole column.
  const lang = useCjkLanguage(`${track.name} ${track.artist} ${track.requester}`);
  // Ends up falsy when names are switched off or nobody is recorded, and both places that show the
  // name test for that. The name passes through nameForViewers here, once, so the pill and the
  // title can't show different versions.
  const requester = s.showRequester && track.requester && nameForViewers(chat.censor, track.requester);
  const isInTitle = s.requesterPosition === 'titleCycle';
  return (
    <div lang={lang} className={`music-column ${s.requesterPosition}`}>
      {requester && !isInTitle && (
        <b
          className="music-requester viewer-name"
          style={{
            background: chat.usernamePillColor,
            color: chat.usernameColor,
            fontSize: chat.usernameFontSize,
          }}
        >
          {requester}
        </b>
      )}
      <div
        className={isCapsule ? 'music-card capsule' : 'music-card'}
        style={{
          gap: 12 * k,
          '--least': isCapsule ? undefined : `${280 * k - start - end - (art ? artSize + 12 * k : 0)}px`,
          maxWidth: `min(${520 * k}px, 100%)`,
          // Without its picture a card is still as high as its neighbours.
          minHeight: s.showAlbumArt ? 52 * k + 2 * padding : undefined,
          padding: `${padding}px ${end}px ${padding}px ${start}px`,
          borderRadius: isCapsule ? undefined : s.cornerRadius,
          background: s.bg,
          fontFamily: fontStack(s.fontFamily),
        }}
      >
        {art && isCapsule && (
          <ProgressRingAvatar
            src={art}
            onError={loseArt}
            size={artSize}
            percent={percent}
            color={s.accentColor}
            showRing={s.showProgress && playing !== null}
            isPaused={isPaused}
          />
        )}
        {art && !isCapsule && (
          <span
            className="music-art"
            style={{ width: artSize, height: artSize, borderRadius: Math.max(4, s.cornerRadius - padding) }}
          >
            <img src={art} alt="" referrerPolicy="no-referrer" onError={loseArt} />
            <PausedVeil isPaused={isPaused} size={artSize} />
          </span>
        )}
        <div className="music-text">
          <div className="music-title" style={text(16, s.fg)}>
            {isCapsule && (
              <span
                className={isPlaying ? 'music-beat playing' : 'music-beat'}
                style={isPlaying ? { width: 18 * k, marginRight: 6 * k } : undefined}
              >
                <EqualizerBars color={s.fg} size={18 * k} playing={isPlaying} />
              </span>
            )}
            <MarqueeText
              text={track.name}
              width={s.titleMaxWidthCh}
              suffix={
                requester &&
                isInTitle && (
                  <span style={{ marginInlineStart: '0.5em', color: s.requesterColor || s.accentColor }}>
                    @{requester}
                  </span>
                )
              }
            />
          </div>
          {s.showArtist && (
            <div className="music-artist" style={text(13, s.subFg)}>
              <MarqueeText text={track.artist} width={s.titleMaxWidthCh} />
            </div>
          )}
          {!isCapsule && s.showProgress && playing && track.durationMs > 0 && (
            <div className="music-progress" style={text(11, s.subFg)}>
              <span>{clockTime(position)}</span>
              <span className="music-track" style={{ height: 4 * k }}>
                <span style={{ width: `${percent}%`, background: s.accentColor }} />
              </span>
            </div>
          )}
        </div>
      </div>
    </div>
  );
}
