import { Film } from 'lucide-react';
import { useState } from 'react';

interface ClipThumbProps {
  /** "" while there is nothing to show. */
  address: string;
  isImage?: boolean;
  /** Plays, muted, instead of showing one still picture. */
  plays?: boolean;
}

/** A clip in small. What can't be shown leaves a sign. */
export function ClipThumb({ address, isImage = false, plays = false }: ClipThumbProps) {
  const [broken, setBroken] = useState('');
  const onError = () => setBroken(address);
  if (!address || broken === address) {
    return (
      <span className="brb-thumb">
        <Film size={20} aria-hidden="true" />
      </span>
    );
  }
  return (
    <span className="brb-thumb">
      {isImage ? (
        <img src={address} alt="" onError={onError} />
      ) : plays ? (
        <video key={address} src={address} muted autoPlay loop playsInline onError={onError} />
      ) : (
        // The first frame is often black.
        <video src={`${address}#t=1`} muted playsInline preload="metadata" onError={onError} />
      )}
    </span>
  );
}
