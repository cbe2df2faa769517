import { useState } from 'react';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';
import { staffGet } from './records.ts';

/** Read at once, and again and again while somebody looks. */
export function useStaffAnswer<Answer>(path: string, everyMs: number) {
  const answer = useAnswer(() => staffGet<Answer>(path));
  usePoll(answer.ask, everyMs);
  return answer;
}

/** One change at a time, and why the last one failed. */
export function useChange() {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');

  /** Null for a failure, whose reason is kept. */
  async function run<Answer>(request: () => Promise<Answer>): Promise<Answer | null> {
    setBusy(true);
    setError('');
    try {
      return await request();
    } catch (failure) {
      setError((failure as Error).message);
      return null;
    } finally {
      setBusy(false);
    }
  }
  /** For a change that was made elsewhere meanwhile: what failed before it is over. */
  const forget = () => setError('');
  return { isBusy, error, run, forget };
}
