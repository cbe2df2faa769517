import { useCallback, useEffect, useRef, useState } from 'react';

interface Placed {
  id: number;
  /** Its own, so that one that is on its way ends as it began when the streamer changes the time. */
  lifeMs: number;
}

interface Options {
  /** Beyond it the oldest go first. */
  most: number;
  /** How long each is seen. */
  lifeMs: number;
}

/**
 * What flies over the screen for a moment, such as hearts. Each is drawn once, and moved by its style sheet alone.
 */
export function useParticles<Particle>({ most, lifeMs }: Options) {
  const [particles, setParticles] = useState<readonly (Particle & Placed)[]>([]);
  const lastId = useRef(0);
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>());
  const latest = useRef({ most, lifeMs });
  useEffect(() => {
    latest.current = { most, lifeMs };
  });

  const later = useCallback((run: () => void, ms: number) => {
    const timer = setTimeout(() => {
      timers.current.delete(timer);
      run();
    }, ms);
    timers.current.add(timer);
  }, []);
  const clear = useCallback(() => {
    for (const timer of timers.current) clearTimeout(timer);
    timers.current.clear();
    setParticles([]);
  }, []);
  useEffect(() => clear, [clear]);

  const remove = useCallback((...ids: number[]) => {
    setParticles(all => all.filter(({ id }) => !ids.includes(id)));
  }, []);

  /** Those that come together leave together. */
  const add = useCallback(
    (fresh: readonly Particle[]) => {
      const { most: room, lifeMs: life } = latest.current;
      const named = fresh.map(particle => ({ ...particle, id: ++lastId.current, lifeMs: life }));
      setParticles(all => [...all, ...named].slice(-Math.max(1, room)));
      later(() => remove(...named.map(({ id }) => id)), life);
    },
    [later, remove],
  );

  return { particles, add, remove, clear, later };
}
