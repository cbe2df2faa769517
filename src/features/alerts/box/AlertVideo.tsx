import { useEffect, useRef, useState } from 'react';
import { clamp } from '#shared/settings/rules.ts';
import { APP_BASE } from '../../../services/address.ts';

/** The app's own server, where stored videos are. */
export const STORED_VIDEOS = '/alert-media/';
export const videoAddress = (url: string) => (url.startsWith(STORED_VIDEOS) ? APP_BASE + url : url);

interface AlertVideoProps {
  url: string;
  size: number;
  /** The video's own sound. */
  audio: boolean;
  volume: number;
}

/** Loops for as long as its alert shows. One that can't be loaded leaves no hole. */
export function AlertVideo({ url, size, audio, volume }: AlertVideoProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [failed, setFailed] = useState('');

  // biome-ignore lint/correctness/useExhaustiveDependencies: another video starts by itself no more than the first.
  useEffect(() => {
    const { current } = video;
    if (!current) return;
    current.volume = clamp(volume, 0, 1);
    current.muted = !audio;
    current.play().catch(() => {
      // A page that nobody has clicked yet may not sound, but it may play.
      current.muted = true;
      current.play().catch(() => {});
    });
  }, [url, audio, volume]);

  if (failed === url) return null;
  return (
    <video
      ref={video}
      className="alert-video"
      src={videoAddress(url)}
      style={{ width: size, maxHeight: size * 1.5 }}
      loop
      muted
      playsInline
      preload="auto"
      onError={() => setFailed(url)}
    />
  );
}
