import type { Goal } from '../settings/goals.ts';
import type { Settings } from '../settings/index.ts';

/** The engine's own fields can't be sent. */
type GoalPatch = Partial<Omit<Goal, 'id' | 'targetBefore' | 'completedAt' | 'createdAt'>>;

/** Added by the service's website, which shows the goals while the app doesn't answer. */
export interface AppClosed {
  /** When it was last heard of. */
  at?: number;
  /** It fell silent, and wasn't closed. */
  silent?: boolean;
  /** The account has no app yet. */
  noApp?: boolean;
}

type OneGoal = { answer: { ok: true; goal: Goal } };

export interface GoalRoutes {
  'GET /api/goals': { answer: Settings['goals'] & { appClosed?: AppClosed } };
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
