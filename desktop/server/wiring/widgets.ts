/*
 * Makes the on-stream widgets and leads the hub's events to them: chat steps for messages, `on`
 * for stream starts, follows, viewer counts and Twitch votes. Support is also noted in `early`,
 * and at a stream's start whatever it gives for that start is handed to goals and labels. Most
 * state lives in the widgets; only `early` is shared between the steps here.
 */
import { sceneCommands } from '#shared/chatCommands/allCommands.ts';
import type { TwitchActions } from '../../adapters/index.ts';
import { createCustomScenes } from '../../features/widgets/customScenes.ts';
import { createEventList } from '../../features/widgets/eventList.ts';
import { createGoals } from '../../features/widgets/goals/index.ts';
import { createLabels } from '../../features/widgets/labels/index.ts';
import { createPolls } from '../../features/widgets/polls/index.ts';
import { createStreamTimers } from '../../features/widgets/timers/index.ts';
import { createWheel } from '../../features/widgets/wheelSpin.ts';
import { createEarlySupport, unlessTest } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { mountGoalRoutes } from '../routes/goals.ts';
import { mountPollRoutes } from '../routes/polls.ts';
import { mountTimerRoutes } from '../routes/timers.ts';
import { mountWidgetRoutes } from '../routes/widgets.ts';
import type { Ground, Wired } from './ground.ts';

/** What moves on stream when viewers chat and support. */
export function wireWidgets(ground: Ground, { actions }: { actions: TwitchActions }) {
  const { keeper, store, hub, wake, viewerWords } = ground;
  const { broadcast, emit, personOf, tell } = hub;

  const goals = createGoals({
    store,
    broadcast,
    emit,
    // Goals don't run an action themselves: they tell the hub that one is wanted, with its id and
    // the event behind it.
    runAction: (id, event) => tell('actionWanted', id, event),
  });
  const timers = createStreamTimers({ store, broadcast, emit, wake });
  const polls = createPolls({ store, keeper, broadcast, emit, personOf, t: viewerWords.t });
  const wheel = createWheel({ store, broadcast, emit });
  const labels = createLabels({ keeper, broadcast, words: viewerWords });
  const eventList = createEventList({ keeper, store, broadcast });
  const customScenes = createCustomScenes({ store, broadcast, words: viewerWords });
  // Asks whether the running stream has a `countedAt`. With no stream running the answer is false.
  const early = createEarlySupport(() => Boolean(hub.live.running()?.countedAt));

  const wired: Wired = {
    chatSteps: {
      timers: unlessTest(timers.processEvent),
      goals: unlessTest(message => {
        // Noted as well as processed: goals get the message now, and `early` can give it again
        // when a stream begins.
        early.note(message);
        goals.processEvent(message);
      }),
      // The hub must find this the first 'vote' for the message; otherwise `&&` stops and the poll
      // never sees it. Unlike timers, goals and labels, this step isn't wrapped in `unlessTest`.
      polls: message => hub.isFirst(message, 'vote') && polls.processChat(message),
      labels: unlessTest(labels.processEvent),
      'recent-events': eventList.record,
      // `said.calls('widgets')` is worked out here and passed along, so the scenes get the message
      // together with that answer.
      scenes: (message, said) => customScenes.playTriggered(message, said.calls('widgets')),
    },
    commands: () => sceneCommands(store.settings),
    takesPlainWords: true,
    on: {
      streamOnline(since) {
        // Read once before the loop, so goals and labels begin with the same support.
        const given = early.since(since);
        // Each widget begins under a `guard` call of its own. The event list follows separately,
        // as it takes the start time and not the early support.
        for (const widget of [goals, labels]) {
          guard('widgets', 'a new stream', () => widget.beginStream(given));
        }
        eventList.beginStream(since);
      },
      // Takes the same two steps as the goals step of chat, but without `unlessTest` and without
      // reaching the other widgets.
      namelessFollow(message) {
        early.note(message);
        goals.processEvent(message);
      },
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
      // The stored event list is loaded before timers, polls and labels start.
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
