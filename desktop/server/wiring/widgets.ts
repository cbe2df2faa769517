import type { TwitchActions } from '../../adapters/index.ts';
import { createGoals } from '../../features/widgets/goals/index.ts';
import { createLabels } from '../../features/widgets/labels/index.ts';
import { createPolls } from '../../features/widgets/polls/index.ts';
import { createStreamTimers } from '../../features/widgets/timers/index.ts';
import { createWheel } from '../../features/widgets/wheel.ts';
import { mountGoalRoutes } from '../routes/goals.ts';
import { mountPollRoutes } from '../routes/polls.ts';
import { mountTimerRoutes } from '../routes/timers.ts';
import { mountWidgetRoutes } from '../routes/widgets.ts';
import type { Ground, Wired } from './ground.ts';

/** What moves on stream when viewers chat and support. */
export function wireWidgets(ground: Ground, { actions }: { actions: TwitchActions }) {
  const { shell, store, hub } = ground;
  const { broadcast, emit, runAction } = hub;
  const userDataDir = shell.paths.userData();

  const goals = createGoals({ store, broadcast, emit, runAction });
  const timers = createStreamTimers({ store, broadcast, emit });
  const polls = createPolls({ store, userDataDir, broadcast, emit });
  const wheel = createWheel({ store, broadcast, emit });
  const labels = createLabels({ userDataDir, broadcast });
  hub.use({ goals, timers, polls, labels });

  const wired: Wired = {
    routes({ route }) {
      mountGoalRoutes(route, ground, goals);
      mountTimerRoutes(route, ground, timers);
      mountPollRoutes(route, { store, polls, twitch: actions });
      mountWidgetRoutes(route, { store, labels, wheel });
    },
    start() {
      timers.start();
      polls.start();
      labels.start();
    },
    stop() {
      goals.stop();
      timers.stop();
      wheel.stop();
      return Promise.all([polls.stop(), labels.stop()]);
    },
  };
  return { ...wired, goals, timers, polls, wheel };
}
