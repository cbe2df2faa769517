/** Where something flies at a moment: its middle in pixels, and how it is drawn there. */
interface Pose {
  x: number;
  y: number;
  scale: number;
  /** In degrees. */
  angle: number;
  opacity: number;
}

export interface Flyer {
  /** The edge of its square, in pixels. */
  size: number;
  lifeMs: number;
  /** Takes off so much later. */
  delayMs?: number;
  /** `part` of its way is behind it, from 0 to 1. */
  pose: (part: number, width: number, height: number) => Pose;
  /** `ms` since it took off, for pictures that move by themselves. */
  picture: (ms: number) => CanvasImageSource;
}

interface Flight extends Flyer {
  start: number;
}

/** Half of a square's diagonal, with its soft edge. */
const REACH = 0.75;

/**
 * Many small pictures that fly over the whole screen. Without a graphics card the browser draws a canvas, of which only
 * the pictures' own places change, several times faster than as many moving elements.
 */
export function createSky(canvas: HTMLCanvasElement) {
  const context = canvas.getContext('2d')!;
  let flights: Flight[] = [];
  /** They have yet to take off. */
  let waiting: Flight[] = [];
  let room = 1;
  /** Left, top and edge of what was drawn last. */
  let places: [number, number, number][] = [];
  let frame = 0;
  let density = 1;

  function measure() {
    density = window.devicePixelRatio || 1;
    canvas.width = Math.round(innerWidth * density);
    canvas.height = Math.round(innerHeight * density);
    places = [];
  }

  function wipe() {
    context.setTransform(density, 0, 0, density, 0, 0);
    for (const [left, top, edge] of places) context.clearRect(left, top, edge, edge);
    places = [];
  }

  function draw({ size, lifeMs, start, pose, picture }: Flight, now: number) {
    const ms = now - start;
    const { x, y, scale, angle, opacity } = pose(ms / lifeMs, innerWidth, innerHeight);
    const radians = (angle * Math.PI) / 180;
    const cos = Math.cos(radians) * scale * density;
    const sin = Math.sin(radians) * scale * density;
    context.setTransform(cos, sin, -sin, cos, x * density, y * density);
    context.globalAlpha = opacity;
    context.drawImage(picture(ms), -size / 2, -size / 2, size, size);
    const reach = size * scale * REACH + 2;
    places.push([x - reach, y - reach, 2 * reach]);
  }

  function step(now: number) {
    wipe();
    flights = flights.filter(({ start, lifeMs }) => now - start < lifeMs);
    const due = waiting.filter(({ start }) => start <= now);
    waiting = waiting.filter(({ start }) => start > now);
    flights.push(...due.slice(0, Math.max(0, room - flights.length)));
    for (const flight of flights) draw(flight, now);
    frame = flights.length + waiting.length > 0 ? requestAnimationFrame(step) : 0;
  }

  measure();
  window.addEventListener('resize', measure);

  return {
    /** No more than `most` fly at once: whoever finds the sky full as they take off stays away. */
    add(flyers: readonly Flyer[], most: number) {
      const now = performance.now();
      const fresh = flyers.map(flyer => ({ ...flyer, start: now + (flyer.delayMs ?? 0) }));
      room = Math.max(1, most);
      waiting = [...waiting, ...fresh].slice(0, room);
      frame ||= requestAnimationFrame(step);
    },
    clear() {
      flights = [];
      waiting = [];
      wipe();
    },
    stop() {
      window.removeEventListener('resize', measure);
      cancelAnimationFrame(frame);
    },
  };
}
export type Sky = ReturnType<typeof createSky>;
