import type { PollState } from '#shared/contract/polls.ts';
import { msg } from '#shared/msg.ts';

export interface Option {
  id: string;
  label: string;
  votes: number;
  /** Channel points, in a prediction. */
  points?: number;
  /** Twitch's word for it. */
  color?: string;
}

/** Any of the three, as viewers see them. */
export interface Poll {
  id: string;
  status: 'active' | 'locked' | 'ended';
  question: string;
  options: readonly Option[];
  endsAt: number | null;
  /** A prediction has it: null while it runs, and after one that was called off. */
  winningOutcomeId?: string | null;
}

export const SLOTS = {
  chatPoll: msg('Chat poll'),
  twitchPoll: msg('Poll'),
  twitchPrediction: msg('Prediction'),
} as const satisfies Record<keyof PollState, string>;

const isOpen = ({ status }: Poll) => status !== 'ended';
const totalVotes = ({ options }: Poll) => options.reduce((sum, { votes }) => sum + votes, 0);

export const percentOf = (poll: Poll, { votes }: Option) =>
  Math.round((100 * votes) / Math.max(1, totalVotes(poll)));

/** More than one after a tie. */
function mostVoted({ options }: Poll): readonly Option[] {
  const most = Math.max(0, ...options.map(({ votes }) => votes));
  return most > 0 ? options.filter(({ votes }) => votes === most) : [];
}

export function winnersOf(poll: Poll): readonly Option[] {
  if (isOpen(poll)) return [];
  const { winningOutcomeId, options } = poll;
  return winningOutcomeId === undefined
    ? mostVoted(poll)
    : options.filter(({ id }) => id === winningOutcomeId);
}

/** Who is ahead while viewers still vote. */
export const leadersOf = (poll: Poll): readonly Option[] => (poll.status === 'active' ? mostVoted(poll) : []);

export const isRefunded = (poll: Poll) => !isOpen(poll) && poll.winningOutcomeId === null;
