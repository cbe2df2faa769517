import { useState } from 'react';
import type { CategoryHit, FoundCategory } from '#shared/contract/streamInfo.ts';

/** The small size of a category's picture. */
export const categoryPicture = ({ box_art_url = '', thumbnail }: Partial<FoundCategory & CategoryHit>) =>
  (box_art_url || thumbnail || '').replace(/52x72|\{width\}x\{height\}/, '26x36');

/** A blank of the same size where there is no picture. */
export function CategoryArt({ src }: { src: string }) {
  const [failed, setFailed] = useState('');
  return src && src !== failed ? (
    <img className="category-art" src={src} alt="" onError={() => setFailed(src)} />
  ) : (
    <span className="category-art" />
  );
}
