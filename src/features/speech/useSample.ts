import { useCallback, useEffect, useRef, useState } from 'react';
import { apiFile } from '../../services/api.ts';

/** Lets the streamer hear a line on this computer; the stream doesn't. It ends with the button that began it. */
export function useSample() {
  const current = useRef<HTMLAudioElement>(null);
  const [isPlaying, setPlaying] = useState(false);

  const stop = useCallback(() => {
    if (current.current) {
      current.current.pause();
      URL.revokeObjectURL(current.current.src);
    }
    current.current = null;
    setPlaying(false);
  }, []);
  useEffect(() => stop, [stop]);

  /** Rejects with what the app said, or with the browser's own error when the sound can't be played. */
  async function play(ask: () => Promise<{ id: string }>) {
    const sound = new Audio();
    const isCurrent = () => current.current === sound;
    stop();
    current.current = sound;
    setPlaying(true);
    try {
      const { id } = await ask();
      const { content } = await apiFile('GET /api/native-tts/audio', { query: { id } });
      if (!isCurrent()) return;
      sound.src = URL.createObjectURL(content);
      sound.onended = () => isCurrent() && stop();
      await sound.play();
    } catch (error) {
      if (!isCurrent()) return;
      stop();
      throw error;
    }
  }

  return { isPlaying, play, stop };
}
