import type { TwitchPoll, TwitchPrediction } from '#shared/contract/polls.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Emit } from '../../../hub/index.ts';
import { type Board, totalOf, winnerOf } from './board.ts';

/** How much later than its end a poll's result may come. */
const LATE_MS = 60_000;

const timeOf = (value: unknown) => Date.parse(toText(value)) || null;

const choiceOf = (votes: string) => (choice: unknown) => ({
  id: toText(own(choice, 'id')),
  label: toText(own(choice, 'title')),
  votes: toNumber(own(choice, votes)) || 0,
});

const pollOf = (event: unknown, status: TwitchPoll['status']): TwitchPoll => ({
  id: toText(own(event, 'id')),
  status,
  question: toText(own(event, 'title')),
  options: itemsOf(own(event, 'choices')).map(choiceOf('votes')),
  endsAt: timeOf(own(event, 'ends_at')),
});

const predictionOf = (event: unknown, status: TwitchPrediction['status']): TwitchPrediction => ({
  id: toText(own(event, 'id')),
  status,
  question: toText(own(event, 'title')),
  options: itemsOf(own(event, 'outcomes')).map(outcome => ({
    ...choiceOf('users')(outcome),
    points: toNumber(own(outcome, 'channel_points')) || 0,
    // Events write it in small letters, answers in capitals.
    color: toText(own(outcome, 'color')).toUpperCase(),
  })),
  endsAt: timeOf(own(event, 'locks_at')),
  winningOutcomeId: toText(own(event, 'winning_outcome_id')) || null,
});

/** Follows what runs on Twitch, told by its event socket. */
export function createTwitchMirror({ board, emit }: { board: Board; emit: Emit }) {
  const { state } = board;
  /** Twitch tells the end of a poll again when it is archived, which may be much later. */
  const ended = new Set<string>();

  function followPoll(event: unknown) {
    const poll = pollOf(event, 'active');
    const isNew = state.twitchPoll?.id !== poll.id;
    state.twitchPoll = poll;
    board.show();
    if (!isNew || !poll.endsAt) return;
    // The connection may be gone when it ends, and for long. Twitch's clock may differ from this one.
    const lengthMs = poll.endsAt - (timeOf(own(event, 'started_at')) ?? Date.now());
    const isUnended = () => state.twitchPoll?.id === poll.id && state.twitchPoll.status === 'active';
    board.clearLater('twitchPoll', Math.max(0, lengthMs) + LATE_MS, isUnended);
  }

  function endPoll(poll: TwitchPoll) {
    const { question, options } = poll;
    const winner = winnerOf(options);
    state.twitchPoll = { ...poll, winnerLabel: winner.winnerLabel };
    board.showResult('twitchPoll');
    const totalVotes = totalOf(options);
    emit({ type: 'twitch_poll_ended', platform: 'poll', question, ...winner, totalVotes });
  }

  function lockPrediction(prediction: TwitchPrediction) {
    state.twitchPrediction = prediction;
    board.show();
    const { question, options } = prediction;
    const totalVotes = totalOf(options);
    emit({ type: 'twitch_prediction_locked', platform: 'poll', question, totalVotes });
  }

  function endPrediction(prediction: TwitchPrediction) {
    const { question, options, winningOutcomeId } = prediction;
    // None when it was cancelled.
    const winnerLabel = options.find(({ id }) => id === winningOutcomeId)?.label ?? '';
    state.twitchPrediction = { ...prediction, winnerLabel };
    board.showResult('twitchPrediction');
    const totalVotes = totalOf(options);
    emit({ type: 'twitch_prediction_ended', platform: 'poll', question, winnerLabel, totalVotes });
  }

  return function onTwitchEvent(type: string, event: unknown) {
    const id = toText(own(event, 'id'));
    if (ended.has(id)) return;
    if (type.endsWith('.end')) ended.add(id);
    switch (type) {
      case 'channel.poll.begin':
      case 'channel.poll.progress':
        return followPoll(event);
      case 'channel.poll.end':
        return endPoll(pollOf(event, 'ended'));
      case 'channel.prediction.begin':
      case 'channel.prediction.progress':
        // One that was found when the app started may be locked already.
        state.twitchPrediction = predictionOf(event, own(event, 'status') === 'LOCKED' ? 'locked' : 'active');
        return board.show();
      case 'channel.prediction.lock':
        return lockPrediction(predictionOf(event, 'locked'));
      case 'channel.prediction.end':
        return endPrediction(predictionOf(event, 'ended'));
    }
  };
}
