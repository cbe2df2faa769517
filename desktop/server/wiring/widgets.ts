import { createGoals } from '../../features/widgets/goals/index.ts';
import { createPolls } from '../../features/widgets/polls/index.ts';
import { createStreamTimers } from '../../features/widgets/timers/index.ts';
import type { TwitchActions } from '../../platforms/index.ts';
import { mountGoalRoutes } from '../routes-goals.ts';
import { mountPollRoutes } from '../routes-polls.ts';
import { mountTimerRoutes } from '../routes-timers.ts';
import type { Ground, Wired } from './ground.ts';

/** What moves on stream when viewers chat and support. */
export function wireWidgets(ground: Ground, { actions }: { actions: TwitchActions }) {
  const { shell, store, hub } = ground;
  const { broadcast, emit, runAction } = hub;
  const goals = createGoals({ store, broadcast, emit, runAction });
  const timers = createStreamTimers({ store, broadcast, emit });
  const polls = createPolls({ store, userDataDir: shell.paths.userData(), broadcast, emit });
  hub.use({ goals, timers, polls });

  const wired: Wired = {
    routes({ route }) {
      mountGoalRoutes(route, ground, goals);
      mountTimerRoutes(route, ground, timers);
      mountPollRoutes(route, { store, polls, twitch: actions });
    },
    start() {
      timers.start();
      polls.start();
    },
    stop() {
      goals.stop();
      timers.stop();
      return polls.stop();
    },
  };
  return { ...wired, goals, timers, polls };
}
