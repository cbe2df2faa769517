/*
 * Builds the steps that hand a message to the optional features. Each one looks its feature up
 * when a message arrives, so a feature that is absent is simply skipped. Most steps let the
 * message go on, but the two command handlers can answer `END`, and then `createChatFunnel` runs
 * nothing that stands behind them on the road. The order comes from the list of names given to the
 * funnel, not from the object returned here.
 */
import { evaluateCustomSceneTriggers } from '../customSceneTriggers.ts';
import { END, isReal, type RoadDeps, type Step } from './road.ts';

/** What the app's features do with a message that everybody has seen. */
export function createReactions(deps: RoadDeps) {
  const { store, features, broadcast, outbound, recentEvents, logTrigger, quietly } = deps;

  const runTriggers: Step = message => features.triggers?.processMessage(message, logTrigger);

  const runActions: Step = message => features.actions?.processMessage(message);

  const moveTimers: Step = message => {
    if (isReal(message)) features.timers?.processEvent(message);
  };
  const moveGoals: Step = message => {
    if (isReal(message)) features.goals?.processEvent(message);
  };

  const countVote: Step = message => features.polls?.processChat(message);

  /** A test never leaves a latest follower on stream. */
  const updateLabels: Step = message => {
    if (isReal(message)) features.labels?.processEvent(message);
  };

  // No `isReal` check here: test events are recorded too.
  const listEvent: Step = message => recentEvents.record(message);

  const playScenes: Step = message =>
    evaluateCustomSceneTriggers(message, store.settings.customScenes?.scenes, scene =>
      broadcast('customScenePlay', scene),
    );

  const tellBot: Step = message => features.bot?.onMessage(message);

  /** Before speech, so that this line counts toward its own minimum. */
  const countForVoice: Step = message => features.speech?.noteChat(message);

  // `autoModerate` puts `cloudBot` on the object that all steps of one message share, so it has to
  // run earlier.
  const countForBot: Step = (message, { cloudBot }) => {
    if (!cloudBot) features.bot?.noteChat(message);
  };

  const handleSpeechCommand: Step = message => {
    const { platform, user, channelId } = message;
    const { handled, reply } = features.speech?.processCommand(message) ?? {};
    if (!handled) return;
    if (reply) {
      broadcast('tts:commandReply', { text: reply, platform, user: user ?? '' });
      if (platform === 'twitch' && store.settings.nativeTts?.commands?.replyInChat) {
        // Noted before the send, so that the line is already known when the platform delivers it
        // back.
        outbound.echoes.note('twitch', reply);
        quietly('native-tts.reply', () => features.twitch?.sendChat(reply, channelId));
      }
    }
    // Reached without a reply, too: a handled command ends here even if nothing is answered.
    return END;
  };

  /** A command is never read aloud, whoever answers it. */
  const handleBotCommand: Step = (message, { cloudBot }) => {
    const { bot, postChat } = features;
    if (!bot?.matchesAny(message)) return;
    const { platform, user, channelId } = message;
    if (!cloudBot) {
      // Not awaited: `END` is returned at once and the reply follows when the bot has it.
      quietly('bot.command', async () => {
        const { handled, reply } = await bot.processCommand(message);
        if (handled && reply) await postChat?.(platform, reply, { kind: 'command', user, channelId });
      });
    }
    return END;
  };

  const readAloud: Step = message => features.speech?.read(message);

  return {
    runTriggers,
    runActions,
    moveTimers,
    moveGoals,
    countVote,
    updateLabels,
    listEvent,
    playScenes,
    tellBot,
    countForVoice,
    countForBot,
    handleSpeechCommand,
    handleBotCommand,
    readAloud,
  };
}
