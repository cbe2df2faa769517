import type { Settings } from '../settings/index.ts';

export interface PollOption {
  id: string;
  label: string;
  votes: number;
}

interface Ended {
  /** Empty when nobody voted. */
  winnerLabel?: string;
}

/** Runs in the app: viewers of every platform vote in chat. */
export interface ChatPoll extends Ended {
  id: string;
  status: 'active' | 'ended';
  question: string;
  options: PollOption[];
  totalVotes: number;
  allowChangeVote: boolean;
  startedAt: number;
  endsAt: number;
  endedAt?: number;
}

/** Runs on Twitch and is followed here. */
export interface TwitchPoll extends Ended {
  id: string;
  status: 'active' | 'ended';
  question: string;
  options: PollOption[];
  endsAt: number | null;
}

export interface TwitchPrediction extends Ended {
  id: string;
  status: 'active' | 'locked' | 'ended';
  question: string;
  /** `votes` counts viewers, `points` what they staked; `color` is Twitch's word. */
  options: (PollOption & { points: number; color: string })[];
  /** When no more entries are taken. */
  endsAt: number | null;
  winningOutcomeId: string | null;
}

/** A poll that ended stays for eight seconds. */
export interface PollState {
  chatPoll: ChatPoll | null;
  twitchPoll: TwitchPoll | null;
  twitchPrediction: TwitchPrediction | null;
}

/** Twitch's own record; null when it sent none. */
type TwitchRecord = unknown;

export interface PollRoutes {
  'GET /api/polls': { answer: { ok: true; config: Settings['polls'] } & PollState };
  'POST /api/polls/chat/start': {
    body: { question?: string; options: string[]; durationSec?: number; allowChangeVote?: boolean };
    answer: { ok: true; poll: ChatPoll };
  };
  'POST /api/polls/chat/end': { answer: { ok: true } };
  'POST /api/polls/twitch/start': {
    body: { question: string; options: string[]; durationSec?: number };
    /** `failedOn`: those of the streamer's channels that refused it. */
    answer: { ok: true; poll: { id: string; failedOn: { name: string; error: string }[] } | null };
  };
  'POST /api/polls/twitch/end': {
    body: { pollId: string; archive?: boolean };
    answer: { ok: true; poll: TwitchRecord };
  };
  'POST /api/predictions/start': {
    body: { question: string; options: string[]; windowSec?: number };
    answer: { ok: true; prediction: TwitchRecord };
  };
  'POST /api/predictions/end': {
    body: { predictionId: string; status: 'LOCKED' | 'RESOLVED' | 'CANCELED'; winningOutcomeId?: string };
    answer: { ok: true; prediction: TwitchRecord };
  };
}

export interface PollFrames {
  pollUpdate: PollState;
}
