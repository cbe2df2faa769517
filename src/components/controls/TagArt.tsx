import { useState } from 'react';

/** The small picture of a category: a blank of the same size where there is none. */
export function TagArt({ src = '' }: { src?: string }) {
  const [failed, setFailed] = useState('');
  return src && src !== failed ? (
    <img className="sd-tag-art" src={src} alt="" onError={() => setFailed(src)} />
  ) : (
    <span className="sd-tag-art" />
  );
}
