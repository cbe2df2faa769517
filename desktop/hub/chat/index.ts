import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatMessage } from '#shared/records.ts';
import type { Quietly } from '../quietly.ts';
import { createArrival } from './arrival.ts';
import { createReactions } from './reactions.ts';
import { END, type Found, type RoadDeps, type Step } from './road.ts';
import { createShowing } from './showing.ts';

/** The steps that the hub takes itself. */
export function createOwnSteps(deps: RoadDeps) {
  const arrival = createArrival(deps);
  const showing = createShowing(deps);
  const reactions = createReactions(deps);

  return {
    channel: arrival.stamp,
    normalize: arrival.addCanonicalFields,
    removal: arrival.passOnRemoval,
    ring: arrival.keepForDiagnosis,
    follow: arrival.countNamelessFollow,
    'chat-in': arrival.logCommand,
    'first-timer': arrival.tagFirstTimer,

    'redeem-discovery': showing.noteRewardTitle,
    audience: showing.countAudience,
    'bot/automod': showing.autoModerate,
    greeting: showing.greetFirstTimer,
    echo: showing.tagEcho,
    show: showing.show,
    'bot/aimod': showing.moderateByModel,

    triggers: reactions.runTriggers,
    actions: reactions.runActions,
    timers: reactions.moveTimers,
    goals: reactions.moveGoals,
    polls: reactions.countVote,
    labels: reactions.updateLabels,
    'recent-events': reactions.listEvent,
    scenes: reactions.playScenes,
    bot: reactions.tellBot,
    'native-tts/gate': reactions.countForVoice,
    'bot/points': reactions.countForBot,
    'native-tts': reactions.handleSpeechCommand,
    'bot/command': reactions.handleBotCommand,
    speech: reactions.readAloud,
  } satisfies Record<string, Step>;
}
export type OwnStep = keyof ReturnType<typeof createOwnSteps>;

interface Deps {
  /** The names of all steps in their order. One that nobody has joined with is passed over. */
  road: readonly string[];
  steps: ReadonlyMap<string, Step>;
  quietly: Quietly;
}

/**
 * The road of every chat line and platform event. A step that fails is logged under its name and the next one
 * runs: one bad consumer never costs a line.
 */
export function createChatFunnel({ road, steps, quietly }: Deps) {
  return function onChat(message: ChatMessage) {
    const found: Found = { cloudBot: false };
    for (const name of road) {
      const step = steps.get(name);
      if (!step) continue;
      if (quietly(`chat ${name}`, () => step(message as ShownMessage, found)) === END) return;
    }
  };
}
