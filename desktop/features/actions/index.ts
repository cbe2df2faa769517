import type { Words } from '#shared/amountWords.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { rolesOf } from '#shared/roles.ts';
import { toText } from '#shared/settings/rules.ts';
import type { Hub, PostChat } from '../../hub/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { PersonOf } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { createChatPace } from './chatPace.ts';
import { createCooldowns } from './cooldowns.ts';
import { createDispatch } from './dispatch.ts';
import { createExpand } from './expand.ts';
import { createFiring } from './firing.ts';
import { createHistory } from './history.ts';
import { createMessageTriggers } from './messageTriggers.ts';
import { createNesting } from './nesting.ts';
import { createOtherTriggers } from './otherTriggers.ts';
import { createPatterns } from './patterns.ts';
import type { Happening, Song } from './run.ts';
import { createRunner } from './runner.ts';
import { createSaved, type StartedBy } from './saved.ts';
import { createSpeakNow } from './speakNow.ts';
import { createFlowSteps } from './steps/flow.ts';
import { createInsertShown } from './steps/othersWords.ts';
import type { Steps } from './steps/step.ts';
import { createVariableSteps } from './steps/variables.ts';
import { createStreamTokens, type StreamDeps } from './streamTokens.ts';
import { createTimerTriggers } from './timerTriggers.ts';
import { createTrace } from './trace.ts';
import { createTurns } from './turns.ts';
import { createVariables } from './variables.ts';

interface Deps extends Omit<StreamDeps, 'store'> {
  store: Pick<Store, 'settings' | 'persist' | 'persistSoon' | 'twitchAuth' | 'connections'>;
  broadcast: Broadcast;
  notifications: Pick<Notifications, 'add'>;
  postChat: PostChat;
  isFirst: Hub['isFirst'];
  /** Another bot of the streamer's answers there, maybe in their name: in the cloud, or on another PC. */
  anotherAnswers: (chat: string) => boolean;
  forViewers: Hub['forViewers'];
  personOf: PersonOf;
  nowPlaying: () => Promise<Song | null>;
  /** What actions can do with the rest of the app, by the type of the step. */
  steps: readonly Steps[];
  /** Tells the log what the actions make of every event. */
  verbose: boolean;
  viewerWords: Pick<Words, 't'>;
  t: Translate;
}

/**
 * The streamer's own automations. A message's way through the files beside this one: `matching` finds the triggers that
 * it fires, `firing` asks the `cooldowns`, `dispatch` starts the run or lets it wait, `runner` takes it through its
 * `steps`, and `history` tells what came of it.
 */
export function createActions(deps: Deps) {
  const {
    store,
    broadcast,
    notifications,
    postChat,
    isFirst,
    forViewers,
    personOf,
    nowPlaying,
    viewerWords,
  } = deps;
  const { verbose, t } = deps;
  const saved = createSaved(store);
  const nesting = createNesting();
  const patterns = createPatterns();
  const cooldowns = createCooldowns(personOf);
  const chatPace = createChatPace();
  const variables = createVariables({ store, broadcast });
  const expand = createExpand({
    variables,
    streamTokens: createStreamTokens(deps),
    insertShown: createInsertShown(saved.all, forViewers),
  });
  const history = createHistory({ broadcast, notifications, t });

  const steps: Steps = Object.assign({}, createVariableSteps(variables), ...deps.steps);
  const turns = createTurns();
  const { run, endUnwanted } = createRunner({ saved, steps, expand, nesting, history, turns, nowPlaying });
  const { dispatch, dropUnwanted } = createDispatch({ saved, run, nesting, history, turns });
  const flow = createFlowSteps({ find: saved.find, run, dispatch, nesting, patterns });
  Object.assign(steps, flow.steps);

  const fire = createFiring({
    saved,
    cooldowns,
    dispatch,
    history,
    expand,
    postChat,
    isFirst,
    nowPlaying,
    viewerWords,
  });
  const otherTriggers = createOtherTriggers({ saved, fire });
  const timers = createTimerTriggers({
    saved,
    fire,
    isLive: () => deps.stream() !== null,
    chatPace: chatPace.count,
  });

  const processMessage = createMessageTriggers({
    saved,
    patterns,
    fire,
    mayBeBot: message => rolesOf(message).broadcaster && deps.anotherAnswers(toText(message.platform)),
    isFirst,
    noteLine: chatPace.note,
    trace: createTrace(saved.all, verbose),
  });

  /** Runs this one action at once, whatever triggers and cooldowns it has. False when it isn't there. */
  function manualFire(id: string, message: Happening, by: StartedBy = 'hand'): boolean {
    void dispatch(id, message, { triggerType: 'manual' }, nesting.enter(by));
    return saved.find(id) !== undefined;
  }

  return {
    processMessage,
    ...otherTriggers,

    manualFire,
    /** As a button that the streamer presses. One that is switched off stays off. */
    press: (id: string) => manualFire(id, { kind: 'event', type: 'manual', platform: 'manual', user: '' }),
    speakNow: createSpeakNow(steps, expand),
    viewerVariables: variables.viewers,
    changeViewerVariable: variables.changeFor,
    getHistory: history.list,
    clearHistory: history.clear,
    /** After a save, for what was switched off or deleted. */
    endUnwanted() {
      endUnwanted();
      dropUnwanted();
    },
    rebuildTimers: timers.rebuild,
    stop() {
      timers.stop();
      variables.stop();
      flow.stop();
      return patterns.stop();
    },
  };
}
export type Actions = ReturnType<typeof createActions>;
