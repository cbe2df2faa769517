import '../../../overlay/page.css';
import './tiktokLikes.css';
import { memo } from 'react';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { TiktokLikesOverlay as Look } from '#shared/settings/tiktokOverlays.ts';
import { profileSection, queryValue } from '../../../app/sourceAddress.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { useParticles } from '../../../overlay/useParticles.ts';
import { createHeart, type Heart, likesOf } from './hearts.ts';

const profile = queryValue(new URLSearchParams(location.search), 'likesProfile');

interface FloatingProps {
  heart: Heart & { lifeMs: number };
  rise: number;
  grows: boolean;
}

const Floating = memo(
  ({ heart: { x, size, color, drift, pace, avatarUrl, lifeMs }, rise, grows }: FloatingProps) => (
    <span
      className="like"
      data-grows={grows || undefined}
      style={{
        '--rise': `${-100 * rise}vh`,
        '--drift': `${drift}px`,
        left: `calc(${x * 100}% - ${size / 2}px)`,
        width: size,
        animationDuration: `${lifeMs * pace}ms`,
      }}
    >
      <svg viewBox="0 0 32 29" aria-hidden="true">
        <path
          fill={color}
          d="M23.6 0c-3.4 0-6.3 2.7-7.6 5.6C14.7 2.7 11.8 0 8.4 0 3.8 0 0 3.8 0 8.4c0 9.4 9.5 11.9 16 21.2 6.1-9.3 16-12.1 16-21.2C32 3.8 28.2 0 23.6 0Z"
        />
        <path
          fill="#fff"
          fillOpacity="0.35"
          d="M8.6 3.2c-2.9 0-5.2 2.2-5.2 5 0 .9.7 1.5 1.4 1.5.8 0 1.3-.5 1.5-1.3.3-1.4 1.2-2.3 2.6-2.5.8-.1 1.3-.6 1.3-1.3 0-.8-.7-1.4-1.6-1.4Z"
        />
      </svg>
      {avatarUrl && (
        <img
          src={avatarUrl}
          alt=""
          referrerPolicy="no-referrer"
          onError={({ currentTarget }) => {
            currentTarget.hidden = true;
          }}
        />
      )}
    </span>
  ),
);

/** Hearts for the likes of TikTok viewers, in OBS. */
export default function TiktokLikesOverlay() {
  const take = ({ message }: { message: ShownMessage }, now: Look) => {
    const hearts = Array.from({ length: likesOf(message) }, () => createHeart(now, message.avatarUrl));
    if (hearts.length > 0) add(hearts);
  };
  const look = useOverlay<Look>(settings => profileSection(settings, 'tiktokLikesOverlay', profile), {
    frames: { chat: take, ...(isPreview && { previewChat: take }), clear: () => clear() },
  });
  const { particles, add, clear } = useParticles<Heart>({
    most: look?.maxParticles || 80,
    lifeMs: look?.durationMs || 4000,
  });
  if (!look) return null;
  return (
    <div className="overlay-page">
      {particles.map(heart => (
        <Floating key={heart.id} heart={heart} rise={look.riseDistance} grows={look.growIn} />
      ))}
    </div>
  );
}
