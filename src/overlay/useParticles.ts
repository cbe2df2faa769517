import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '../services/useLatest.ts';

interface Placed {
  id: number;
  /** Its own, so that one that is there ends as it began when the streamer changes the time. */
  lifeMs: number;
}

interface Options {
  /** Beyond it the oldest go first. */
  most: number;
  /** How long each is seen. */
  lifeMs: number;
}

/**
 * What is seen for a moment, such as the card of a viewer who joins. Each is drawn once, and moved by its style sheet
 * alone. What flies over the whole screen belongs into a sky.
 */
export function useParticles<Particle>(options: Options) {
  const [particles, setParticles] = useState<readonly (Particle & Placed)[]>([]);
  const lastId = useRef(0);
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>());
  const latest = useLatest(options);

  const clear = useCallback(() => {
    for (const timer of timers.current) clearTimeout(timer);
    timers.current.clear();
    setParticles([]);
  }, []);
  useEffect(() => clear, [clear]);

  const add = useCallback((fresh: Particle) => {
    const { most, lifeMs } = latest.current;
    lastId.current += 1;
    const id = lastId.current;
    setParticles(all => [...all, { ...fresh, id, lifeMs }].slice(-Math.max(1, most)));
    const timer = setTimeout(() => {
      timers.current.delete(timer);
      setParticles(all => all.filter(particle => particle.id !== id));
    }, lifeMs);
    timers.current.add(timer);
  }, []);

  return { particles, add, clear };
}
