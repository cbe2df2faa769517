import { createGoals } from '../../features/widgets/goals/index.ts';
import { createStreamTimers } from '../../features/widgets/timers/index.ts';
import { mountGoalRoutes } from '../routes-goals.ts';
import { mountTimerRoutes } from '../routes-timers.ts';
import type { Ground, Wired } from './ground.ts';

/** What moves on stream when viewers chat and support. */
export function wireWidgets(ground: Ground) {
  const { store, hub } = ground;
  const { broadcast, emit, runAction } = hub;
  const goals = createGoals({ store, broadcast, emit, runAction });
  const timers = createStreamTimers({ store, broadcast, emit });
  hub.use({ goals, timers });

  const wired: Wired = {
    routes({ route }) {
      mountGoalRoutes(route, ground, goals);
      mountTimerRoutes(route, ground, timers);
    },
    start: timers.start,
    stop() {
      goals.stop();
      timers.stop();
    },
  };
  return { ...wired, goals, timers };
}
