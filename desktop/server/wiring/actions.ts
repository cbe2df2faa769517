/*
 * Builds the engine for the streamer's actions and connects it to whatever can set it off or be
 * driven by it. Chat messages, other events, hotkeys, timers and clips that were played lead into
 * actions; the list of steps gives it the means to act on chat, speech, OBS, widgets and the rest.
 * Webhook triggers run beside it on the same chat messages, with a log line broadcast for the app
 * to show. The other wired parts must exist before this one, since their features are handed
 * straight to the steps.
 */
import { actionCommands } from '#shared/chatCommands/allCommands.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { createHotkeys } from '../../features/actions/hotkeys.ts';
import { createActions } from '../../features/actions/index.ts';
import { createChatSteps } from '../../features/actions/steps/chat.ts';
import { createHttpSteps } from '../../features/actions/steps/http.ts';
import { createObsSteps } from '../../features/actions/steps/obs.ts';
import { createRewardSteps } from '../../features/actions/steps/rewards.ts';
import { createServiceSteps } from '../../features/actions/steps/services.ts';
import { createShieldSteps } from '../../features/actions/steps/shield.ts';
import { createSoundSteps } from '../../features/actions/steps/sound.ts';
import { createSpeechSteps } from '../../features/actions/steps/speech.ts';
import { createStreamInfoSteps } from '../../features/actions/steps/streamInfo.ts';
import { createTwitchSteps } from '../../features/actions/steps/twitch.ts';
import { createWidgetSteps } from '../../features/actions/steps/widgets.ts';
import { createWebhookTriggers } from '../../features/webhookTriggers/index.ts';
import { guard } from '../../lib/guard.ts';
import { createOwnName } from '../../platforms/index.ts';
import { mountActionRoutes } from '../routes/actions.ts';
import { mountWebhookTriggerRoutes } from '../routes/webhookTriggers.ts';
import type { wireBot } from './bot.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireIntegrations } from './integrations.ts';
import type { wireModeration } from './moderation.ts';
import type { wireMusic } from './music.ts';
import type { wireObs } from './obs.ts';
import type { wireSpeech } from './speech.ts';
import type { wireStreamInfo } from './streamInfo.ts';
import type { wireTwitch } from './twitch.ts';
import type { wireWidgets } from './widgets.ts';

/**
 * Taken from what each wire function returns, so a change there shows up here as a type error. The
 * imports are of types alone, so none of those modules is loaded from here.
 */
interface Others {
  bot: ReturnType<typeof wireBot>;
  twitch: ReturnType<typeof wireTwitch>;
  widgets: ReturnType<typeof wireWidgets>;
  moderation: ReturnType<typeof wireModeration>;
  speech: ReturnType<typeof wireSpeech>;
  music: ReturnType<typeof wireMusic>['music'];
  streamInfo: ReturnType<typeof wireStreamInfo>;
  obs: ReturnType<typeof wireObs>;
  integrations: ReturnType<typeof wireIntegrations>;
}

/** The streamer's own automations, and all that they can do with the rest of the app. */
export function wireActions(ground: Ground, others: Others) {
  const { shell, switches, store, notifications, hub, viewerWords, t } = ground;
  const { broadcast, postChat, canPost, platforms, audience } = hub;
  const twitch = others.twitch.actions;
  // A function and not a list, so that canPost is asked anew each time the targets are needed.
  const chatTargets = () => platforms.ids({ kind: 'streaming' }).filter(canPost);

  const actions = createActions({
    store,
    broadcast,
    notifications,
    postChat,
    isFirst: hub.isFirst,
    // True when the cloud bot covers this chat or the echoes know a twin of it, so that one
    // command needn't be answered twice.
    anotherAnswers: chat => others.bot.cloudBot.covers(chat) || hub.outbound.echoes.hasTwin(chat),
    forViewers: hub.forViewers,
    personOf: hub.personOf,
    stream: hub.live.running,
    lastStream: hub.live.stream,
    ownName: createOwnName(platforms),
    twitch: audience.twitch,
    nowPlaying: others.music.song,
    steps: [
      createChatSteps({ store, postChat, chatTargets }),
      createSpeechSteps(others.speech.speech.forActions),
      createTwitchSteps({ twitch, postChat, viewerWords }),
      createRewardSteps(twitch),
      createStreamInfoSteps(others.streamInfo.streamInfo),
      createWidgetSteps(others.widgets),
      createShieldSteps(others.moderation.shield),
      createSoundSteps(broadcast),
      createObsSteps(others.obs),
      createServiceSteps(others.integrations),
      createHttpSteps({ store }),
    ],
    viewerWords,
    verbose: switches.actionsDebug,
    t,
  });
  const hotkeys = createHotkeys({ shortcuts: shell.shortcuts, actions });
  // Brings what is running, the timers and the hotkeys in line with the saved actions. It runs at
  // the start and after each save, and is handed out for other parts to call, so it has to bear
  // being repeated.
  function rebuild() {
    actions.endUnwanted();
    actions.rebuildTimers();
    hotkeys.rebuild();
  }
  const webhookTriggers = createWebhookTriggers(store);
  // The time is taken when the line is told, in milliseconds since 1970.
  const logTrigger = (line: string) => broadcast('triggerLog', { line, at: Date.now() });
  // Shared by the chat step and by going live, so both write to the same log.
  const callWebhooks = (message: ShownMessage) => webhookTriggers.processMessage(message, logTrigger);

  // processMessage serves chat and other events alike: it is a chat step and also the answer to
  // happened.
  const wired: Wired = {
    chatSteps: { 'webhook-triggers': callWebhooks, actions: actions.processMessage },
    // Read from the settings at each call, so a saved change needs no new wiring.
    commands: () => actionCommands(store.settings),
    on: {
      happened: actions.processMessage,
      // Lets another part start one action by its id; the last argument says that a trigger asked
      // for it.
      actionWanted: (id, event) => actions.manualFire(id, event, 'trigger'),
      clipPlayed: actions.processTtsSpeechEvent,
      // Other events that come in through happened reach the actions alone. Going live must reach
      // the webhook triggers as well, so they are called here by hand before the actions get the
      // same event.
      wentLive(event) {
        guard('triggers', 'going live', () => callWebhooks(event));
        actions.processMessage(event);
      },
    },
    hello: { triggerTypes: webhookTriggers.types },
    routes({ route, control }) {
      mountActionRoutes(route, control, { actions, hotkeys, store, t });
      mountWebhookTriggerRoutes(route, { triggers: webhookTriggers, log: logTrigger, t });
    },
    start: rebuild,
    settingsSaved: rebuild,
    stop() {
      // The hotkeys go first, so that no key press starts an action while the actions are
      // stopping. What actions.stop returns is passed on, which lets the caller wait for it.
      hotkeys.stop();
      return actions.stop();
    },
  };
  return { ...wired, actions, rebuild };
}
