/*
 * Starts and ends Twitch polls and predictions by way of the `call` helper from `acting`. A poll
 * is created first for the account in use and then, through `onOthers`, for the others; the ids
 * that come back are kept in memory under the first poll's id, so that ending this one also ends
 * its copies. Predictions take no such second step. Both kinds clean their option texts with the
 * same helper and throw before any request when fewer than two are left.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { asNumber, cut, toText } from '#shared/settings/rules.ts';
import { type Acting, failuresOf, type TwitchAccount } from './acting.ts';

const NO_POLLS = msg('Twitch polls need Affiliate/Partner + a reconnect to grant the polls permission.');
const NO_PREDICTIONS = msg(
  'Twitch predictions need Affiliate/Partner + a reconnect to grant the predictions permission.',
);
const PREDICTION_ENDS = ['RESOLVED', 'LOCKED', 'CANCELED'];
const CHOICE_MAX = 25;

const pollSeconds = asNumber(15, 1800, 60);
const predictionSeconds = asNumber(30, 1800, 120);

/** The filled-in ones, as Twitch wants them. */
const optionsOf = (texts: readonly string[], max: number) =>
  texts
    .map(text => toText(text).trim())
    .filter(Boolean)
    .slice(0, max)
    .map(title => ({ title: cut(title, CHOICE_MAX) }));

export interface NewPoll {
  title: string;
  choices: readonly string[];
  durationSec?: unknown;
}

/** As Twitch answers it. */
export interface TwitchPoll {
  id: string;
  [field: string]: unknown;
}

export interface NewPrediction {
  title: string;
  outcomes: readonly string[];
  windowSec?: unknown;
}

/** Twitch's own polls and predictions. A poll runs on every channel, a prediction on the first one only. */
export function createVotes({ acting, t }: { acting: Acting; t: Translate }) {
  const { call, ensureAuth, onOthers, asChannel } = acting;
  /** By a poll on the first channel, those that were started with it elsewhere. */
  const siblings = new Map<string, { account: TwitchAccount; pollId: string }[]>();

  // Also runs once more for the other accounts, so `ensureAuth()` is read inside, at the time of
  // each run, and not once in `createVotes`.
  async function createHere({ title, choices: texts, durationSec }: NewPoll): Promise<TwitchPoll | null> {
    // Blanks go before the cut and the count: "Yes", " ", "No" makes two choices and passes, while
    // six filled ones are silently reduced to the first five.
    const choices = optionsOf(texts, 5);
    if (choices.length < 2) throw new Error('polls need 2-5 choices');
    const [poll] = await call('POST /polls', {
      json: {
        broadcaster_id: ensureAuth().userId,
        title: cut(title?.trim() || 'Vote!', 60),
        choices,
        duration: Math.floor(pollSeconds(durationSec)),
      },
      failure: 'create poll failed',
      words: { 403: t(NO_POLLS) },
    });
    return (poll as TwitchPoll) ?? null;
  }

  async function endHere(id: string, archive: boolean): Promise<unknown> {
    const status = archive ? 'ARCHIVED' : 'TERMINATED';
    const json = { broadcaster_id: ensureAuth().userId, id, status };
    const [poll] = await call('PATCH /polls', { json, failure: 'end poll failed' });
    return poll ?? null;
  }

  return {
    /** Only the first channel's refusal fails it; `failedOn` names the others that refused. */
    async createPoll(poll: NewPoll) {
      // Awaited before the others, so a refusal here throws while no other channel has a poll yet.
      const first = await createHere(poll);
      const answers = await onOthers('poll', () => createHere(poll));
      // An account that refused or gave no id is left out, as there is nothing to end there later.
      const started = answers.flatMap(({ account, value }) =>
        value?.id ? [{ account, pollId: value.id }] : [],
      );
      if (first?.id && started.length > 0) siblings.set(first.id, started);
      return first && { ...first, failedOn: failuresOf(answers) };
    },

    /** An archived poll hides its result. */
    async endPoll(pollId: string, archive = false) {
      const ended = await endHere(pollId, archive);
      // Reached only once the first poll has ended. If that throws, the entry stays and a second
      // try still finds the copies.
      const others = siblings.get(pollId) ?? [];
      siblings.delete(pollId);
      // Each copy catches its own failure, so one channel's refusal neither stops the rest nor
      // hides the first poll's answer.
      await Promise.all(
        others.map(({ account, pollId: id }) =>
          asChannel(account, () => endHere(id, archive)).catch(({ message }) =>
            console.warn('[twitch] end poll on', `${account.name}:`, message),
          ),
        ),
      );
      return ended;
    },

    async createPrediction({ title, outcomes: texts, windowSec }: NewPrediction): Promise<unknown> {
      const outcomes = optionsOf(texts, 10);
      if (outcomes.length < 2) throw new Error('predictions need 2-10 outcomes');
      const [prediction] = await call('POST /predictions', {
        json: {
          broadcaster_id: ensureAuth().userId,
          title: cut(title?.trim() || 'Prediction', 45),
          outcomes,
          prediction_window: Math.floor(predictionSeconds(windowSec)),
        },
        failure: 'create prediction failed',
        words: { 403: t(NO_PREDICTIONS) },
      });
      return prediction ?? null;
    },

    /** "CANCELED" gives the points back. */
    async endPrediction(id: string, how: string, winningOutcomeId = ''): Promise<unknown> {
      // Case doesn't matter: "resolved" becomes "RESOLVED". Null becomes an empty text, which the
      // list below refuses.
      const status = String(how ?? '').toUpperCase();
      if (!PREDICTION_ENDS.includes(status)) throw new Error(`bad prediction status: ${status}`);
      const resolved = status === 'RESOLVED';
      if (resolved && !winningOutcomeId) throw new Error('resolving needs a winning outcome id');
      const [prediction] = await call('PATCH /predictions', {
        json: {
          broadcaster_id: ensureAuth().userId,
          id,
          status,
          winning_outcome_id: resolved ? winningOutcomeId : undefined,
        },
        failure: 'end prediction failed',
      });
      return prediction ?? null;
    },
  };
}
