type Listeners<Events extends Record<keyof Events, unknown[]>> = {
  [E in keyof Events]?: Set<(...args: Events[E]) => void>;
};

/** Typed listeners. A failing one is logged and never keeps the others from hearing. */
export function createEvents<Events extends Record<keyof Events, unknown[]>>(area: string) {
  const listeners: Listeners<Events> = {};

  return {
    /** Answers the function that takes the listener off again. */
    on<E extends keyof Events>(event: E, listener: (...args: Events[E]) => void) {
      const own: Set<(...args: Events[E]) => void> = listeners[event] ?? new Set();
      listeners[event] = own.add(listener);
      return () => {
        own.delete(listener);
      };
    },
    emit<E extends keyof Events>(event: E, ...args: Events[E]) {
      for (const listener of [...(listeners[event] ?? [])]) {
        try {
          listener(...args);
        } catch (error) {
          console.warn(`[${area}] a listener of "${String(event)}" failed:`, error);
        }
      }
    },
  };
}
