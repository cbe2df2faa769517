import { sceneCommands } from '#shared/chatCommands/allCommands.ts';
import type { TwitchActions } from '../../adapters/index.ts';
import { createCustomScenes } from '../../features/widgets/customScenes.ts';
import { createEventList } from '../../features/widgets/eventList.ts';
import { createGoals } from '../../features/widgets/goals/index.ts';
import { createLabels } from '../../features/widgets/labels/index.ts';
import { createPolls } from '../../features/widgets/polls/index.ts';
import { createStreamTimers } from '../../features/widgets/timers/index.ts';
import { createWheel } from '../../features/widgets/wheel.ts';
import { type Step, unlessTest } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { mountGoalRoutes } from '../routes/goals.ts';
import { mountPollRoutes } from '../routes/polls.ts';
import { mountTimerRoutes } from '../routes/timers.ts';
import { mountWidgetRoutes } from '../routes/widgets.ts';
import type { Ground, Wired } from './ground.ts';

/** Twitch's own "online" is one signal among others: whether a stream starts with it, the session says. */
const unlessOnline = (step: Step) =>
  unlessTest((message, said) => (message.type === 'stream_online' ? undefined : step(message, said)));

/** What moves on stream when viewers chat and support. */
export function wireWidgets(ground: Ground, { actions }: { actions: TwitchActions }) {
  const { keeper, store, hub, wake, viewerWords } = ground;
  const { broadcast, emit, personOf, tell } = hub;

  const goals = createGoals({
    store,
    broadcast,
    emit,
    runAction: (id, event) => tell('actionWanted', id, event),
  });
  const timers = createStreamTimers({ store, broadcast, emit, wake });
  const polls = createPolls({ store, keeper, broadcast, emit, personOf, t: viewerWords.t });
  const wheel = createWheel({ store, broadcast, emit });
  const labels = createLabels({ keeper, broadcast, words: viewerWords });
  const eventList = createEventList({ keeper, store, broadcast });
  const customScenes = createCustomScenes({ store, broadcast, words: viewerWords });

  const wired: Wired = {
    chatSteps: {
      timers: unlessTest(timers.processEvent),
      goals: unlessOnline(goals.processEvent),
      polls: polls.processChat,
      labels: unlessOnline(labels.processEvent),
      'recent-events': eventList.record,
      scenes: (message, said) => customScenes.playTriggered(message, said.calls('widgets')),
    },
    commands: () => sceneCommands(store.settings),
    takesPlainWords: true,
    on: {
      streamOnline(event) {
        for (const widget of [goals, labels]) {
          guard('widgets', 'a new stream', () => widget.processEvent({ ...event }));
        }
        eventList.beginStream();
      },
      namelessFollow: goals.processEvent,
      viewersChanged: goals.setViewerCount,
      twitchVote: polls.onTwitchEvent,
    },
    routes({ route }) {
      mountGoalRoutes(route, ground, goals);
      mountTimerRoutes(route, ground, timers);
      mountPollRoutes(route, { store, polls, twitch: actions });
      mountWidgetRoutes(route, { ...ground, eventList, labels, wheel });
    },
    start() {
      eventList.load();
      timers.start();
      polls.start();
      labels.start();
    },
    stop() {
      timers.stop();
      wheel.stop();
      polls.stop();
    },
  };
  return { ...wired, goals, timers, polls, wheel, customScenes };
}
