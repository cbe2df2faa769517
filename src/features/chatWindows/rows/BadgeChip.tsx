/*
 * Draws one badge as a bare picture, or as a coloured pill with its words, and falls back to the
 * words when the picture fails to load.
 */
import { useState } from 'react';
import type { Badge } from './badges.ts';

const COLORS: Readonly<Record<string, string>> = {
  topGifter: '#ffd166',
  fansClub: '#f472b6',
  moderator: '#25f4ee',
  subscriber: '#38bdf8',
  newSubscriber: '#38bdf8',
  userGrade: '#60a5fa',
};

/** One badge: a picture, or its words. TikTok's have both. */
export function BadgeChip({ badge: { kind, id, url, text }, platform }: { badge: Badge; platform: string }) {
  const [isLost, setLost] = useState(false);
  // With no usable picture and no words either, nothing is drawn.
  const hasPicture = url !== '' && !isLost;
  if (!hasPicture && !text) return null;
  const picture = hasPicture && (
    <img src={url} alt={text ? '' : kind} referrerPolicy="no-referrer" onError={() => setLost(true)} />
  );
  // TikTok badges are pills even with a picture; others become one only without it.
  const isPill = platform === 'tiktok' || !hasPicture;
  return (
    <span
      className={isPill ? 'badge-pill' : 'badge-picture'}
      title={id || kind}
      style={isPill ? { '--badge': COLORS[kind] ?? 'rgba(255, 255, 255, 0.6)' } : undefined}
    >
      {picture}
      {isPill && text}
    </span>
  );
}
