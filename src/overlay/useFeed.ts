import type { Frame, FrameType } from '#shared/contract/index.ts';
import type { Changes } from '../live/panel.ts';
import type { FrameHandlers } from '../services/liveConnection.ts';
import { useAnswer } from '../services/useAnswer.ts';

/**
 * What `usePanel` is for a window's panel, for an overlay: a state that is asked for with every new connection and
 * changed by frames in between. Its `frames` belong into `useOverlay`.
 */
export function useFeed<State>(question: () => Promise<State>, changes: Changes<State>) {
  const { value, isAsking, ask, change } = useAnswer(question);
  const frames = Object.fromEntries(
    Object.entries(changes).map(([type, next]) => [
      type as FrameType,
      (frame: Frame) => {
        // Without a first answer there is nothing to change: the question has failed.
        if (value === null && !isAsking) void ask();
        else change(state => (next as (state: State, frame: Frame) => State)(state, frame));
      },
    ]),
  ) as FrameHandlers;
  return { value, frames: { ...frames, hello: () => void ask() } };
}
