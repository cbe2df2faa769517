/** One value that lives outside React, with whoever draws it. */
export interface Slice<Value> {
  /** The newest value, which may not be drawn yet. */
  now(): Value;
  /** What components draw. */
  shown(): Value;
  /** Drawn at once: for what the streamer types or clicks. A field that is drawn late loses its cursor. */
  set(value: Value): void;
  /** Drawn with the next display frame, together with all that changes until then: for what the server sends. */
  change(next: (value: Value) => Value): void;
  subscribe(listener: () => void): () => void;
}

export type Slices<Values> = { readonly [Name in keyof Values]: Slice<Values[Name]> };

/** A page that was hidden or asleep took long for nothing. */
const LONGEST_REST_MS = 500;
/** Nobody reads what changes more often. */
const RUSH_REST_MS = 100;

/**
 * Draws with the display's frames, but where news rush by only after `rushRest`: ten times a second at most. It rests
 * after each draw for as long as that took: browsers prefer drawing to all that comes over the network, and on a PC that
 * a game keeps busy the chat would fall further behind with every line.
 *
 * A hidden page gets no display frames, and needs none: it draws the newest values once it is seen again.
 */
export function displayFrames() {
  const waiting = new Map<() => void, number>();
  let restedAt = 0;
  let lastStart = Number.NEGATIVE_INFINITY;

  function ask() {
    const rest = restedAt - performance.now();
    if (rest > 0) return void setTimeout(ask, Math.ceil(rest));
    requestAnimationFrame(() => {
      const start = performance.now();
      const rushRest = Math.max(...waiting.values());
      const isRush = start - lastStart <= rushRest * 1.5;
      lastStart = start;
      if (isRush) restedAt = start + rushRest;
      const now = [...waiting.keys()];
      waiting.clear();
      for (const draw of now) draw();
      // The browser has put it on the screen by then.
      setTimeout(() => {
        const end = performance.now();
        restedAt = Math.max(restedAt, end + Math.min(end - start, LONGEST_REST_MS));
      });
    });
  }

  return function nextFrame(draw: () => void, rushRest = RUSH_REST_MS) {
    if (waiting.size === 0) ask();
    waiting.set(draw, rushRest);
  };
}

/** One for the whole page: several lists of the same chat would each take frames of their own. */
export const pageFrames = displayFrames();

/** One slice for each value. A burst of frames from the server draws each of them at most once. */
export function createSlices<Values extends object>(
  first: Values,
  nextFrame: (draw: () => void) => void = draw => pageFrames(draw),
): Slices<Values> {
  function createSlice<Value>(initial: Value): Slice<Value> {
    let newest = initial;
    let drawn = initial;
    const listeners = new Set<() => void>();

    function publish() {
      if (drawn === newest) return;
      drawn = newest;
      for (const listener of [...listeners]) listener();
    }

    return {
      now: () => newest,
      shown: () => drawn,
      set(value) {
        newest = value;
        publish();
      },
      change(next) {
        newest = next(newest);
        // What nobody draws needs no display frame.
        if (listeners.size === 0) drawn = newest;
        if (newest !== drawn) nextFrame(publish);
      },
      subscribe(listener) {
        listeners.add(listener);
        return () => {
          listeners.delete(listener);
        };
      },
    };
  }

  return Object.fromEntries(
    Object.entries(first).map(([name, value]) => [name, createSlice(value)]),
  ) as Slices<Values>;
}

export type Derived<Value> = Pick<Slice<Value>, 'now' | 'shown' | 'subscribe'>;

/** A value that is worked out from others, and only anew when one of them has changed. */
export function derive<Values extends readonly unknown[], Value>(
  from: { readonly [Index in keyof Values]: Derived<Values[Index]> },
  work: (...values: Values) => Value,
): Derived<Value> {
  function remember(read: (source: Derived<unknown>) => unknown) {
    let last: { values: readonly unknown[]; result: Value } | null = null;
    return () => {
      const values = from.map(read);
      if (!last?.values.every((value, index) => value === values[index]))
        last = { values, result: work(...(values as unknown as Values)) };
      return last.result;
    };
  }
  return {
    now: remember(source => source.now()),
    shown: remember(source => source.shown()),
    subscribe(listener) {
      const stops = from.map(source => source.subscribe(listener));
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
