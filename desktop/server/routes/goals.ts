/*
 * Creates, changes, counts and removes goals, and saves the look they share. The Goals object does
 * the work and gives back a falsy value when it can't, which becomes a 400 or 404 here. Creating,
 * updating and removing also pass through shown, while adjust and reset answer directly.
 */
import { sanitizeGoalItems } from '#shared/settings/goals.ts';
import { toNumber } from '#shared/settings/rules.ts';
import type { Goals } from '../../features/widgets/goals/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { readLook } from './readLook.ts';
import { showInSettings } from './showInSettings.ts';

type Goal = ReturnType<Goals['update']>;

const found = (goal: Goal) => (goal ? { ok: true as const, goal } : reply(404, { error: 'goal not found' }));

export function mountGoalRoutes(route: Route, ground: Ground, goals: Goals) {
  const { store, hub, t } = ground;
  const shown = showInSettings(ground);

  route('GET /api/goals', () => store.settings.goals);

  route('POST /api/goals', ({ body }) => {
    const goal = shown(goals.create(body));
    if (goal) return { ok: true, goal };
    // The limit is read from the sanitizer function itself, so the message needs no second copy of
    // the number.
    const { most } = sanitizeGoalItems;
    return reply(400, { error: t('There is room for {most} goals. Delete one first.', { most }) });
  });
  route('PATCH /api/goals/:id', ({ params, body }) => found(shown(goals.update(params.id, body))));
  route('DELETE /api/goals/:id', ({ params }) =>
    shown(goals.remove(params.id)) ? { ok: true } : reply(404, { error: 'goal not found' }),
  );
  // Text that isn't a number gives NaN, which turns into an adjustment of 0.
  route('POST /api/goals/:id/adjust', ({ params, body }) =>
    found(goals.adjust(params.id, toNumber(body.by) || 0)),
  );
  route('POST /api/goals/:id/reset', ({ params }) => found(goals.reset(params.id)));

  route('POST /api/goals/config', ({ body }) => {
    const look = readLook(body);
    if (!look) return reply(400, { error: 'nothing to update' });
    // The look is saved before the broadcast, so pages are told of settings that already hold it.
    store.updateSettings({ goals: look });
    hub.broadcastSettings();
    return { ok: true, goals: store.settings.goals };
  });
}
