import { useState, useSyncExternalStore } from 'react';
import { createListeners } from '#shared/listeners.ts';
import { useLatest } from './useLatest.ts';

export interface AnswerState<Value> {
  /** The newest answer; null before the first. It stays when a later question fails. */
  value: Value | null;
  /** Why the newest question failed. */
  error: Error | null;
  isAsking: boolean;
}

/**
 * What the server answers to a question that is asked again and again. A slow answer never replaces a newer one, but is
 * shown until that has come: with a busy line, each may take longer than the time between two questions.
 */
export function createAnswer<Value>(question: () => Promise<Value>) {
  let state: AnswerState<Value> = { value: null, error: null, isAsking: false };
  const { subscribe, tell } = createListeners();
  let newest = 0;
  /** What has changed since each question was asked whose answer still counts. */
  const waiting = new Map<number, ((value: Value) => Value)[]>();

  function become(next: AnswerState<Value>) {
    state = next;
    tell();
  }

  return {
    now: () => state,
    subscribe,
    /** For what came by another way, such as the answer to a change: older questions don't count any more. */
    set(value: Value | null) {
      waiting.clear();
      become({ value, error: null, isAsking: false });
    },

    async ask() {
      newest += 1;
      const mine = newest;
      const since: ((value: Value) => Value)[] = [];
      waiting.set(mine, since);
      become({ ...state, isAsking: true });
      try {
        const answer = await question();
        if (!waiting.has(mine)) return;
        for (const asked of waiting.keys()) if (asked <= mine) waiting.delete(asked);
        const value = since.reduce<Value>((now, change) => change(now), answer);
        become({ value, error: null, isAsking: waiting.size > 0 });
      } catch (error) {
        if (!waiting.delete(mine) || mine !== newest) return;
        waiting.clear();
        become({ ...state, error: error as Error, isAsking: false });
      }
    },

    /** Changes what is there, and also the answers that are on their way: they may be older, or know of it already. */
    change(next: (value: Value) => Value) {
      for (const since of waiting.values()) since.push(next);
      if (state.value !== null) become({ ...state, value: next(state.value) });
    },
  };
}
export type KeptAnswer<Value> = ReturnType<typeof createAnswer<Value>>;

/** One that outlives the component, or is shared by several. */
export function useKeptAnswer<Value>({ subscribe, now, ask, set, change }: KeptAnswer<Value>) {
  return { ...useSyncExternalStore(subscribe, now), ask, set, change };
}

export function useAnswer<Value>(question: () => Promise<Value>) {
  const latest = useLatest(question);
  const [answer] = useState(() => createAnswer(() => latest.current()));
  return useKeptAnswer(answer);
}
