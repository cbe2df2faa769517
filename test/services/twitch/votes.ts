/*
 * Builds the fields of Twitch polls and predictions: what a new vote starts with, what locking or
 * ending it changes, and what an event about it carries. The functions return new field objects
 * and leave the given vote alone, so the caller has to merge what `begin` and `end` give. `toldOf`
 * joins the parts that both kinds share with those that `told` picks for the moment.
 */
import { randomUUID } from 'node:crypto';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Vote } from './state.ts';

const now = () => new Date().toISOString();
/**
 * Sixty seconds after 12:00:00 gives 12:01:00. A time that can't be parsed makes `toISOString`
 * throw.
 */
const later = (time: unknown, seconds: unknown) =>
  new Date(Date.parse(toText(time)) + Number(seconds) * 1000).toISOString();
const titleOf = (option: unknown) => ({ id: randomUUID(), title: toText(own(option, 'title')) });

type Fields = Record<string, unknown>;

/** How Twitch answers a vote, and how its events tell of the same one. */
interface Kind {
  options: 'choices' | 'outcomes';
  begin(body: Fields): Fields;
  end(vote: Vote, body: Fields): Fields;
  told(vote: Vote, moment: string): Fields;
}

export const KINDS: Record<'poll' | 'prediction', Kind> = {
  poll: {
    options: 'choices',
    begin: ({ title, choices, duration }) => ({
      title,
      choices: itemsOf(choices).map(choice => ({
        ...titleOf(choice),
        votes: 0,
        channel_points_votes: 0,
        bits_votes: 0,
      })),
      duration,
      started_at: now(),
    }),
    end: (_, { status }) => ({ status, ended_at: now() }),
    told: ({ started_at, duration, ended_at, status }, moment) =>
      moment === 'end'
        ? { started_at, ended_at, status: status.toLowerCase() }
        : { started_at, ends_at: later(started_at, duration) },
  },
  prediction: {
    options: 'outcomes',
    begin: ({ title, outcomes, prediction_window }) => ({
      title,
      outcomes: itemsOf(outcomes).map((outcome, index, { length }) => ({
        ...titleOf(outcome),
        users: 0,
        channel_points: 0,
        top_predictors: null,
        color: index === 1 && length === 2 ? 'PINK' : 'BLUE',
      })),
      prediction_window,
      created_at: now(),
      winning_outcome_id: null,
      locked_at: null,
      ended_at: null,
    }),
    // A lock leaves the winner and the end time alone. An end keeps the time of an earlier lock,
    // and sets one only if there was none.
    end: ({ locked_at }, { status, winning_outcome_id = null }) =>
      status === 'LOCKED'
        ? { status, locked_at: now() }
        : { status, winning_outcome_id, locked_at: locked_at ?? now(), ended_at: now() },
    told({ created_at, prediction_window, locked_at, ended_at, winning_outcome_id, status }, moment) {
      const started_at = created_at;
      if (moment === 'lock') return { started_at, locked_at };
      // Any moment but a lock or an end gets the planned lock time: created at 12:00:00 with a
      // window of 120, it locks at 12:02:00.
      if (moment !== 'end') return { started_at, locks_at: later(created_at, prediction_window) };
      return { started_at, ended_at, winning_outcome_id, status: status.toLowerCase() };
    },
  },
};

/** The event that tells of this moment. */
export function toldOf(kind: Kind, vote: Vote, moment: string): Fields {
  // Events have colors in lower case, "PINK" becoming "pink"; poll choices have none and get no
  // such field.
  const options = itemsOf(vote[kind.options]).map(option => {
    const color = own(option, 'color');
    return { ...Object(option), ...(color !== undefined && { color: toText(color).toLowerCase() }) };
  });
  return { id: vote.id, title: vote.title, [kind.options]: options, ...kind.told(vote, moment) };
}
