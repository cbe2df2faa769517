import type { Goal } from '#shared/settings/goals.ts';

type Progress = Pick<Goal, 'current' | 'target'>;

export const targetOf = ({ target }: Progress) => Math.max(1, target || 1);
export const isReached = (goal: Progress) => goal.current >= targetOf(goal);

/** A goal on stream, and how it stood when it was reached. */
export interface ShownGoal {
  goal: Goal;
  /** Null once its moment is over. */
  reached: Goal | null;
}

/** The goals as they are now, with a moment for each that has just been reached. One that is new here gets none. */
export function follow(before: readonly ShownGoal[], goals: readonly Goal[]): ShownGoal[] {
  return goals.map(goal => {
    const old = before.find(shown => shown.goal.id === goal.id);
    const isFresh = old !== undefined && !isReached(old.goal) && isReached(goal);
    return { goal, reached: isFresh ? goal : (old?.reached ?? null) };
  });
}

/** A goal that starts over, or ends, in the moment it is reached is still seen full first. */
export function drawn({ goal, reached }: ShownGoal): Goal {
  return reached && (!isReached(goal) || !goal.enabled) ? reached : goal;
}

/** `only`: the one goal that the page's address names. */
export const isShown = ({ id, enabled, showOnOverlay }: Goal, only: string | null) =>
  enabled && showOnOverlay && (only === null || id === only);
