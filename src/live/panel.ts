import { useEffect } from 'react';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { type KeptAnswer, useAnswer } from '../services/useAnswer.ts';
import { useLatest } from '../services/useLatest.ts';
import { usePage } from './index.tsx';

/** What each type of frame makes of the state. It may be asked twice for one frame. */
export type Changes<State> = { [Type in FrameType]?: (state: State, frame: Frame<Type>) => State };

/**
 * What a live panel shows: asked for when it appears and again with every new connection, which may have missed
 * anything, and changed by frames in between.
 */
export const usePanel = <State>(question: () => Promise<State>, changes: Changes<State>) =>
  useFollowed(useAnswer(question), changes);

/** The same for an answer that others hold, too. */
export function useFollowed<State, Held extends Pick<KeptAnswer<State>, 'ask' | 'change'>>(
  answer: Held,
  changes: Changes<State>,
) {
  const page = usePage();
  const { ask, change } = answer;
  const latest = useLatest(changes);

  useEffect(() => {
    const types = Object.keys(latest.current) as FrameType[];
    const stops = types.map(type =>
      page.onFrame(type, frame =>
        change(state => (latest.current[type] as (state: State, frame: Frame) => State)(state, frame)),
      ),
    );
    stops.push(page.askWhenConnected(ask));
    return () => {
      for (const stop of stops) stop();
    };
  }, [page, ask, change]);
  return answer;
}
