import { isRoleTrigger, isViewerTrigger } from '#shared/actions/triggerTypes.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Action, ActionTrigger } from '#shared/settings/actions.ts';
import { isObject, itemsOf, toText } from '#shared/settings/rules.ts';
import type { HubFeatures, PostChat } from '../../hub/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import { createChatPace } from './chatPace.ts';
import { createCooldowns } from './cooldowns.ts';
import { createDispatch } from './dispatch.ts';
import { createExpand } from './expand.ts';
import { createFiring } from './firing.ts';
import { createHistory } from './history.ts';
import { patternFor, type Seen, seenFrom, triggerMatches } from './matching.ts';
import { createNesting } from './nesting.ts';
import { createOtherWays } from './otherWays.ts';
import { createPatterns } from './patterns.ts';
import type { Happening } from './run.ts';
import { createRunner } from './runner.ts';
import { createSpeakNow } from './speakNow.ts';
import { createFlowSteps } from './steps/flow.ts';
import type { Steps } from './steps/step.ts';
import { createVariableSteps } from './steps/variables.ts';
import { createStreamTokens, type StreamDeps } from './streamTokens.ts';
import { createTimerTriggers } from './timerTriggers.ts';
import { createVariables } from './variables.ts';
import { isListed, meetsPermission } from './viewers.ts';

interface Deps extends Pick<StreamDeps, 'stream' | 'nowPlaying'> {
  store: Pick<Store, 'settings' | 'persist' | 'twitchAuth' | 'connections'>;
  broadcast: Broadcast;
  notifications: Pick<Notifications, 'add'>;
  postChat: PostChat;
  /** What actions can do with the rest of the app, by the type of the step. */
  steps: readonly Steps[];
  t: Translate;
}

/**
 * The streamer's own automations. A message's way through the files beside this one: `matching` finds the triggers that
 * it fires, `firing` asks the `cooldowns`, `dispatch` starts the run or lets it wait, `runner` takes it through its
 * `steps`, and `history` tells what came of it.
 */
export function createActions(deps: Deps) {
  const { store, broadcast, notifications, postChat, stream, t } = deps;
  const items = () => (itemsOf(store.settings.actions.items) as Action[]).filter(isObject);
  const switchedOn = () => items().filter(({ enabled }) => enabled !== false);

  const nesting = createNesting();
  const patterns = createPatterns();
  const cooldowns = createCooldowns();
  const chatPace = createChatPace();
  const variables = createVariables(store);
  const expand = createExpand({ variables, streamTokens: createStreamTokens(deps) });
  const history = createHistory({ broadcast, notifications, t });

  const steps: Steps = Object.assign({}, createVariableSteps(variables), ...deps.steps);
  const run = createRunner({ steps, expand, nesting, history });
  const dispatch = createDispatch({ run, nesting, history });
  const find = (wanted: string) => items().find(({ id }) => id === wanted);
  const flow = createFlowSteps({ find, run, dispatch, nesting, patterns });
  Object.assign(steps, flow.steps);

  const fire = createFiring({ cooldowns, dispatch, history, expand, postChat });
  const otherWays = createOtherWays({ actions: switchedOn, fire });
  const timers = createTimerTriggers({
    actions: switchedOn,
    fire,
    isLive: () => Boolean(stream().live),
    chatPace: chatPace.count,
  });

  const triggersOf = ({ triggers }: Action) => (itemsOf(triggers) as ActionTrigger[]).filter(isObject);
  const isFor = ({ type, user, permission }: ActionTrigger, message: Happening) =>
    (!isViewerTrigger(type) || isListed(user, message)) &&
    (!isRoleTrigger(type) || meetsPermission(permission, message));

  /** One message runs an action once, by the first of its triggers that takes it. */
  function answer(seen: Seen) {
    const { message } = seen;
    for (const action of switchedOn()) {
      const trigger = triggersOf(action).find(
        trigger => triggerMatches(trigger, seen) && isFor(trigger, message),
      );
      if (trigger) fire({ action, trigger, message, reason: trigger.type, inChat: true });
    }
  }

  return {
    processMessage(message: Happening) {
      // What the app posts comes back through chat: an action must never answer itself.
      if (message.automatedEcho) return;
      const seen = seenFrom(message);
      if (seen.line && !message.simulated) chatPace.note();
      if (store.settings.actions.enabled === false) return;
      const asked = seen.line
        ? switchedOn().flatMap(action => triggersOf(action).map(trigger => patternFor(trigger, seen)))
        : [];
      const sources = asked.filter(Boolean);
      if (sources.length === 0) return answer(seen);
      void patterns
        .matching(sources, toText(message.text))
        .then(found => answer({ ...seen, patterns: found }));
    },
    ...otherWays,

    /** Runs this one action at once, whatever triggers and cooldowns it has. A test also runs what is switched off. */
    manualFire(id: string, message: Happening, { test = false } = {}): boolean {
      const action = find(id);
      if (!action) return false;
      void dispatch(test ? { ...action, enabled: true } : action, message, 'manual');
      return true;
    },

    speakNow: createSpeakNow(steps, expand),
    getHistory: history.list,
    clearHistory: history.clear,
    rebuildTimers: timers.rebuild,
    stop() {
      timers.stop();
      flow.stop();
      return patterns.stop();
    },
  } satisfies HubFeatures['actions'] & Record<string, unknown>;
}
export type Actions = ReturnType<typeof createActions>;
