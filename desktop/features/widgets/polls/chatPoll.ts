/*
 * Runs one chat poll at a time, from its start through the counting of typed votes to the result.
 * The running poll is the object in `board.state.chatPoll`, changed in place, so the pages and the
 * saved file draw on the same record; `voters` beside it remembers who chose what. Both `start`
 * and `load` go through `open`, which sets the timer that calls `end`. `load` belongs before the
 * first vote, because it replaces `voters` and the poll with what was saved.
 */
import { typedIn } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatPoll } from '#shared/contract/polls.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import {
  clamp,
  cut,
  isList,
  isNumber,
  isObject,
  itemsOf,
  own,
  toNumber,
  toText,
} from '#shared/settings/rules.ts';
import type { Emit } from '../../../hub/index.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { createTimers } from '../../../lib/timers.ts';
import { type PersonOf, viewerOf } from '../../../platforms/index.ts';
import type { Store } from '../../../store/index.ts';
import { type Board, totalOf, winnerOf } from './board.ts';

/**
 * Both patterns below read a single digit from 1 to 8, so a ninth option could never be voted for.
 */
const OPTIONS_MAX = 8;
/** After a longer pause, nobody waits for the result any more. */
const LATE_MS = 10 * 60_000;

/**
 * As the poll writes it, "2.", or with other signs that change nothing. Asian viewers type "number 2", as "2番". "<3" and
 * ":3" mean something else.
 */
const NUMBER = /^[#(]?\s*([1-8])(?:\uFE0F?\u20E3)?\s*[番번号]?[.!,。)]*$/;
/**
 * The word boundary keeps "!vote 10" from counting as 1, while "!vote 3 please" still counts as 3.
 */
const COMMAND = /^!vote\s+#?([1-8])\b/i;
/** By vote mode. */
const VOTES: Partial<Record<string, RegExp[]>> = { number: [NUMBER], command: [COMMAND] };

interface Deps {
  store: Pick<Store, 'settings'>;
  keeper: Keeper;
  board: Board;
  emit: Emit;
  personOf: PersonOf;
  t: Translate;
}

export interface NewChatPoll {
  question?: unknown;
  options?: unknown;
  durationSec?: unknown;
  allowChangeVote?: unknown;
}
/** `isBusy`: another one runs. */
type Started = { ok: true; poll: ChatPoll } | { ok: false; error: string; isBusy?: true };

/** A poll that viewers of every platform vote in by typing. It goes on where it was when the app is started anew. */
export function createChatPoll({ store, keeper, board, emit, personOf, t }: Deps) {
  const timers = createTimers();
  /** By voter, the option's id. */
  let voters = new Map<string, string>();

  const running = () => (board.state.chatPoll?.status === 'active' ? board.state.chatPoll : null);
  const file = keeper.file({
    name: 'chat-poll.json',
    area: 'polls',
    holds: 'object',
    // An ended poll is saved as null and without voters, so a restart does not bring it back.
    content: () => ({ poll: running(), voters: running() ? [...voters] : [] }),
  });

  function open(poll: ChatPoll) {
    board.state.chatPoll = poll;
    timers.after(Math.max(0, poll.endsAt - Date.now()), () => end('timer'));
  }

  function end(endReason = 'manual'): boolean {
    const poll = running();
    if (!poll) return false;
    // A timer left over from a poll that was ended by hand would end the next one too early.
    timers.stop();
    const { winnerLabel, winnerVotes } = winnerOf(poll.options);
    Object.assign(poll, { status: 'ended', endedAt: Date.now(), winnerLabel } satisfies Partial<ChatPoll>);
    file.edited();
    board.showResult('chatPoll');
    const { question, totalVotes } = poll;
    const result = { question, winnerLabel, winnerVotes, totalVotes, endReason };
    emit({ type: 'poll_ended', platform: 'poll', ...result });
    return true;
  }

  /** The option's id, if the text is a vote at all. */
  const readVote = (text: string) =>
    (VOTES[store.settings.polls.voteMode] ?? [NUMBER, COMMAND])
      .map(pattern => pattern.exec(text)?.[1])
      .find(Boolean);

  return {
    load() {
      const saved = file.load();
      const poll = own(saved, 'poll') as ChatPoll;
      // Written as a negation so that a missing or unreadable end is refused too. A poll that ran
      // out less than ten minutes ago is opened with a delay of 0, and so still tells its result.
      if (!isObject(poll) || !isList(poll.options) || !(poll.endsAt > Date.now() - LATE_MS)) return;
      if (!poll.options.every(option => isNumber(own(option, 'votes')))) return;
      voters = new Map(itemsOf(own(saved, 'voters')).filter(isList) as [string, string][]);
      open(poll);
    },

    start({ question, options: texts, durationSec, allowChangeVote }: NewChatPoll): Started {
      if (running()) return { ok: false, error: 'a chat poll is already running', isBusy: true };
      const labels = itemsOf(texts).map(text => toText(text).trim());
      // Blank texts are dropped before the numbering, so "Red", "" and "Green" become options 1
      // and 2.
      const options = labels
        .filter(Boolean)
        .slice(0, OPTIONS_MAX)
        .map((label, index) => ({ id: String(index + 1), label: cut(label, 80), votes: 0 }));
      if (options.length < 2) return { ok: false, error: 'need at least 2 options' };

      const { allowVoteChange, defaultDurationSec } = store.settings.polls;
      // Zero or an unreadable length falls back to the setting, then to 60. The limits come last:
      // 5 seconds become 10.
      const seconds = clamp(toNumber(durationSec) || defaultDurationSec || 60, 10, 3600);
      const startedAt = Date.now();
      const poll: ChatPoll = {
        id: `poll-${startedAt.toString(36)}`,
        status: 'active',
        question: cut(toText(question).trim(), 200) || t('Vote now!'),
        options,
        totalVotes: 0,
        allowChangeVote: Boolean(allowChangeVote ?? allowVoteChange),
        startedAt,
        endsAt: startedAt + seconds * 1000,
      };
      // With the last poll's voters still here, a vote for 2 by someone who chose 1 back then
      // would take option 1 down to -1.
      voters = new Map();
      open(poll);
      file.edited();
      board.show();
      return { ok: true, poll };
    },
    end,

    count(message: ShownMessage) {
      const poll = running();
      if (!poll || message.kind === 'event') return;
      // Japanese keyboards write "１".
      const vote = readVote(typedIn(message).normalize('NFKC').trim());
      const option = poll.options.find(({ id }) => id === vote);
      const voter = personOf(viewerOf(message));
      if (!option || !voter) return;
      const before = poll.options.find(({ id }) => id === voters.get(voter));
      // Repeating a vote changes nothing. A vote that may move leaves its old option first, so the
      // total stays the same.
      if (before === option || (before && !poll.allowChangeVote)) return;
      if (before) before.votes--;
      option.votes++;
      voters.set(voter, option.id);
      poll.totalVotes = totalOf(poll.options);
      file.changed();
      board.show();
    },

    stop: timers.stop,
  };
}
