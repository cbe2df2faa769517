import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatMessage } from '#shared/records.ts';
import { createArrival } from './arrival.ts';
import { createReactions } from './reactions.ts';
import { END, type Found, type RoadDeps, type Step } from './road.ts';
import { createShowing } from './showing.ts';

/**
 * The road of every chat line and platform event. A step that fails is logged under its name and the next one
 * runs: one bad consumer never costs a line.
 */
export function createChatFunnel(deps: RoadDeps) {
  const arrival = createArrival(deps);
  const showing = createShowing(deps);
  const reactions = createReactions(deps);

  const road: [name: string, step: Step][] = [
    ['channel', arrival.stamp],
    ['normalize', arrival.addCanonicalFields],
    ['removal', arrival.passOnRemoval],
    ['ring', arrival.keepForDiagnosis],
    ['follow', arrival.countNamelessFollow],
    ['chat-in', arrival.logCommand],
    ['first-timer', arrival.tagFirstTimer],

    ['metrics', showing.recordViewer],
    ['stream-analytics', showing.recordStream],
    ['chat-log', showing.writeChatLog],
    ['redeem-discovery', showing.noteRewardTitle],
    ['audience', showing.countAudience],
    ['bot/automod', showing.autoModerate],
    ['greeting', showing.greetFirstTimer],
    ['echo', showing.tagEcho],
    ['show', showing.show],
    ['bot/aimod', showing.moderateByModel],

    ['triggers', reactions.runTriggers],
    ['actions', reactions.runActions],
    ['timers', reactions.moveTimers],
    ['goals', reactions.moveGoals],
    ['polls', reactions.countVote],
    ['labels', reactions.updateLabels],
    ['recent-events', reactions.listEvent],
    ['scenes', reactions.playScenes],
    ['bot', reactions.tellBot],
    ['native-tts/gate', reactions.countForVoice],
    ['bot/points', reactions.countForBot],
    ['native-tts', reactions.handleSpeechCommand],
    ['bot/command', reactions.handleBotCommand],
    ['music', reactions.handleMusicCommand],
    ['speech', reactions.readAloud],
  ];

  return function onChat(message: ChatMessage) {
    const found: Found = { cloudBot: false };
    for (const [name, step] of road) {
      if (deps.quietly(`chat ${name}`, () => step(message as ShownMessage, found)) === END) return;
    }
  };
}
