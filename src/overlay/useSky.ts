import { useEffect, useRef } from 'react';
import { createSky, type Sky } from './sky.ts';

/** A sky over the whole page, for as long as its canvas is there: `<canvas ref={canvas} className="overlay-sky" />`. */
export function useSky() {
  const canvas = useRef<HTMLCanvasElement>(null);
  const sky = useRef<Sky>(null);
  useEffect(() => {
    const made = createSky(canvas.current!);
    sky.current = made;
    return made.stop;
  }, []);
  return { canvas, sky };
}
