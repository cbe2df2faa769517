import type { Goal } from '../settings/goals.ts';
import type { Settings } from '../settings/index.ts';

/** The engine's own fields can't be sent. */
export type GoalPatch = Partial<Omit<Goal, 'id' | 'completedAt' | 'createdAt'>>;

type OneGoal = { answer: { ok: true; goal: Goal } };

export interface GoalRoutes {
  'GET /api/goals': { answer: Settings['goals'] };
  'POST /api/goals': { body: GoalPatch } & OneGoal;
  'PATCH /api/goals/:id': { body: GoalPatch } & OneGoal;
  'DELETE /api/goals/:id': { answer: { ok: true } };
  /** `:id` may also be a title. */
  'POST /api/goals/:id/adjust': { body: { by: number } } & OneGoal;
  'POST /api/goals/:id/reset': OneGoal;
  'POST /api/goals/config': {
    body: { enabled?: boolean; overlay?: Partial<Settings['goals']['overlay']> };
    answer: { ok: true; goals: Settings['goals'] };
  };
}

export interface GoalFrames {
  goalUpdate: { goal: Goal };
  goalRemove: { goalId: string };
}
