import { useCallback, useRef, useState } from 'react';
import { useLatest } from './useLatest.ts';

interface State<Value> {
  /** The newest answer; null before the first. It stays when a later question fails. */
  value: Value | null;
  /** Why the newest question failed. */
  error: Error | null;
  isAsking: boolean;
}

/** What the server answers to a question that is asked again and again. A slow answer never replaces a newer one. */
export function useAnswer<Value>(question: () => Promise<Value>) {
  const [state, setState] = useState<State<Value>>({ value: null, error: null, isAsking: false });
  const latest = useLatest(question);
  const newest = useRef(0);
  /** What has changed since the newest question was asked; null while none is on its way. */
  const changes = useRef<((value: Value) => Value)[] | null>(null);

  /** For what came by another way, such as the answer to a change: older questions don't count any more. */
  const set = useCallback((value: Value) => {
    newest.current += 1;
    changes.current = null;
    setState({ value, error: null, isAsking: false });
  }, []);

  const ask = useCallback(async () => {
    newest.current += 1;
    const mine = newest.current;
    const since: ((value: Value) => Value)[] = [];
    changes.current = since;
    setState(old => ({ ...old, isAsking: true }));
    try {
      const answer = await latest.current();
      if (mine === newest.current) set(since.reduce<Value>((value, change) => change(value), answer));
    } catch (error) {
      if (mine !== newest.current) return;
      changes.current = null;
      setState(old => ({ ...old, error: error as Error, isAsking: false }));
    }
  }, [set]);

  /** Changes what is there, and also the answer that is on its way: it may be older, or know of the change already. */
  const change = useCallback((next: (value: Value) => Value) => {
    changes.current?.push(next);
    setState(old => (old.value === null ? old : { ...old, value: next(old.value) }));
  }, []);

  return { ...state, ask, set, change };
}
