import { useEffect } from 'react';
import { useAnswer } from '../../services/useAnswer.ts';

/**
 * What the server answers to one question, which `key` names in full. No answer, and no failure, is ever shown under
 * another key.
 */
export function useAsked<Value>(key: string, question: () => Promise<Value>) {
  const { value, error, isAsking, ask } = useAnswer(() =>
    question().then(
      answer => ({ key, answer }),
      error => {
        throw Object.assign(error as Error, { key });
      },
    ),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when it is another question.
  useEffect(() => void ask(), [key]);
  const failure = error as (Error & { key: string }) | null;
  return {
    value: value?.key === key ? value.answer : null,
    error: !isAsking && failure?.key === key ? failure : null,
    isAsking,
    ask,
  };
}
/** A question with what has come of it so far. */
export interface Asked<Value> {
  value: Value | null;
  error: Error | null;
  isAsking: boolean;
  ask: () => void;
}
