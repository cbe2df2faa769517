import '../../../overlay/page.css';
import './emoteWall.css';
import { memo, useEffect } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useParticles } from '../../../overlay/useParticles.ts';
import { createEmote, type Emote, type Mode, modeOf, peakOf, takeOffs } from './particles.ts';
import { type EmoteWall, picturesOf } from './pictures.ts';

const SAMPLE_MS = 700;
const SAMPLES = ['25', '1902', '354', '41', '425618', '30259', '305954156'];
const sampleUrl = () =>
  `https://static-cdn.jtvnw.net/emoticons/v2/${SAMPLES[Math.floor(Math.random() * SAMPLES.length)]}/default/dark/3.0`;

interface FlyingProps {
  emote: Emote & { id: number; lifeMs: number };
  mode: Mode;
  peak: number;
  onFailed: (id: number) => void;
}

const Flying = memo(({ emote, mode, peak, onFailed }: FlyingProps) => (
  <img
    className="emote"
    data-mode={mode}
    src={emote.url}
    alt=""
    decoding="async"
    referrerPolicy="no-referrer"
    onError={() => onFailed(emote.id)}
    style={{
      '--x': `${emote.x * 100}vw`,
      '--y': `${emote.y * 100}vh`,
      '--drift': `${emote.drift}px`,
      '--drift-y': `${emote.driftY}px`,
      '--spin': `${emote.spin}deg`,
      '--zoom': emote.zoom,
      '--peak': peak,
      width: emote.size,
      height: emote.size,
      animationDuration: `${emote.lifeMs}ms`,
    }}
  />
));

/** Emotes, emoji and gifts from chat that fly across the screen, in OBS. */
export default function EmoteWallOverlay() {
  const wall = useOverlay(({ emoteWall }: Settings) => emoteWall, {
    frames: {
      chat: ({ message }, now) => fly(picturesOf(message, now), now),
      clear: () => clear(),
    },
  });
  const { particles, add, remove, clear, later } = useParticles<Emote>({
    most: wall?.maxParticles || 60,
    lifeMs: wall?.durationMs || 5000,
  });

  function fly(urls: readonly string[], now: EmoteWall) {
    const times = takeOffs(urls.length, now.staggerMs);
    urls.forEach((url, index) => {
      const start = () => add([createEmote(url, now)]);
      if (times[index]) later(start, times[index]);
      else start();
    });
  }

  const hasSamples = isPreview && wall?.enabled && wall.previewSamples;
  useEffect(() => {
    if (!hasSamples || !wall) return;
    const start = () => add([createEmote(sampleUrl(), wall)]);
    start();
    const timer = setInterval(start, SAMPLE_MS);
    return () => clearInterval(timer);
  }, [hasSamples, wall, add]);

  if (!wall) return null;
  return (
    <div className="overlay-page">
      {particles.map(emote => (
        <Flying key={emote.id} emote={emote} mode={modeOf(wall)} peak={peakOf(wall)} onFailed={remove} />
      ))}
    </div>
  );
}
