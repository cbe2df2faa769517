/*
 * Loads the goals and folds live frames into them, so the page follows changes without asking
 * again.
 */
import { putById, removeById } from '#shared/byId.ts';
import type { AppClosed } from '#shared/contract/goals.ts';
import type { Settings } from '#shared/settings/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRequest } from '../../../services/api.ts';

export type Goals = Settings['goals'] & { appClosed?: AppClosed };

/** The goals as they stand, from one supporter to the next. */
export const useGoals = () =>
  usePanel<Goals>(() => apiRequest('GET /api/goals'), {
    goalUpdate: (goals, { goal }) => ({ ...goals, items: putById(goals.items, goal) }),
    goalRemove: (goals, { goalId }) => ({ ...goals, items: removeById(goals.items, goalId) }),
    // Spread over the old value, so `appClosed`, which is no part of the settings, survives a
    // change of settings.
    settings: (goals, { settings }) => ({ ...goals, ...settings.goals }),
  });
