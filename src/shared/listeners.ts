/** Those who want to hear of one thing. */
export function createListeners<Said extends unknown[] = []>() {
  const listeners = new Set<(...said: Said) => void>();
  return {
    /** Answers what takes the listener off again. */
    subscribe(listener: (...said: Said) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    tell(...said: Said) {
      for (const listener of [...listeners]) listener(...said);
    },
  };
}
