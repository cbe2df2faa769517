import { useState, useSyncExternalStore } from 'react';
import { useLatest } from './useLatest.ts';

export interface AnswerState<Value> {
  /** The newest answer; null before the first. It stays when a later question fails. */
  value: Value | null;
  /** Why the newest question failed. */
  error: Error | null;
  isAsking: boolean;
}

/** What the server answers to a question that is asked again and again. A slow answer never replaces a newer one. */
export function createAnswer<Value>(question: () => Promise<Value>) {
  let state: AnswerState<Value> = { value: null, error: null, isAsking: false };
  const listeners = new Set<() => void>();
  let newest = 0;
  /** What has changed since the newest question was asked; null while none is on its way. */
  let changes: ((value: Value) => Value)[] | null = null;

  function become(next: AnswerState<Value>) {
    state = next;
    for (const listener of [...listeners]) listener();
  }

  /** For what came by another way, such as the answer to a change: older questions don't count any more. */
  function set(value: Value | null) {
    newest += 1;
    changes = null;
    become({ value, error: null, isAsking: false });
  }

  return {
    now: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    set,

    async ask() {
      newest += 1;
      const mine = newest;
      const since: ((value: Value) => Value)[] = [];
      changes = since;
      become({ ...state, isAsking: true });
      try {
        const answer = await question();
        if (mine === newest) set(since.reduce<Value>((value, change) => change(value), answer));
      } catch (error) {
        if (mine !== newest) return;
        changes = null;
        become({ ...state, error: error as Error, isAsking: false });
      }
    },

    /** Changes what is there, and also the answer that is on its way: it may be older, or know of the change already. */
    change(next: (value: Value) => Value) {
      changes?.push(next);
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
