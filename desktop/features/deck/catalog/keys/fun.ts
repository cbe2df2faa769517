/*
 * Defines the deck keys for the wheel, polls, predictions, the on-screen timer and the streamer's
 * own actions. The looks of the poll and the timer follow what the app reports as running, so the
 * same key offers to start, end, pause or resume. The action key finds its action through
 * actionOf, by chosen id or else by slot.
 */
import { clockTime } from '#shared/clockTime.ts';
import { msg } from '#shared/msg.ts';
import { actionOf, slotOf } from '../chosen.ts';
import type { DeckKeys } from '../keySpec.ts';
import { saying, unavailable } from '../readings.ts';

export const FUN_KEYS = {
  wheel: {
    group: 'fun',
    name: msg('Spin the wheel'),
    icon: 'FerrisWheel',
    tip: msg('Spins your wheel on stream.'),
    look: ({ t }) => ({ icon: 'FerrisWheel', label: t('Spin wheel') }),
  },
  poll: {
    group: 'fun',
    name: msg('Poll'),
    icon: 'ChartColumn',
    tip: msg('Starts your poll, or ends the one running.'),
    look({ state, t }) {
      // The poll's presence decides, not its time: one with 0 left still offers "End poll" until
      // the state drops it.
      const poll = state.fun?.poll;
      if (!poll) return { icon: 'ChartColumn', label: t('Start poll') };
      const left = t('{time} left', { time: clockTime(poll.left) });
      return { icon: 'ChartColumn', label: t('End poll'), lit: true, ...saying('on', left) };
    },
  },
  prediction: {
    group: 'fun',
    name: msg('Prediction'),
    icon: 'Trophy',
    tip: msg("Opens Sendaro's polls page to start a Twitch prediction."),
    look({ state, t }) {
      const key = { icon: 'Trophy', badge: 'twitch', label: t('Prediction') } as const;
      return state.twitch?.connected ? key : { ...key, ...saying('dim', t('Add Twitch')) };
    },
  },
  timer: {
    group: 'fun',
    name: msg('Timer'),
    icon: 'Hourglass',
    tip: msg('Starts, pauses and carries on your on-screen timer.'),
    look({ state, t }) {
      // The fallback object covers both a missing timer and null, which then count as stopped with
      // nothing left.
      const { running = false, left = 0 } = state.fun?.timer ?? {};
      if (running) return { value: clockTime(left), label: t('Pause'), tone: 'on', lit: true };
      // A stopped timer with 60,000 ms left offers "Resume"; at 0 it offers a new start.
      return left > 0
        ? { value: clockTime(left), label: t('Resume'), ...saying('warn', t('Paused')) }
        : { icon: 'Hourglass', label: t('Start timer') };
    },
  },
  action: {
    group: 'actions',
    name: msg('Run my action'),
    icon: 'Zap',
    tip: msg(
      'Runs one of your actions. Left on "automatic", key 1 runs your first action, key 2 your second, and so on.',
    ),
    setting: 'action',
    look({ state, settings, t }) {
      const action = actionOf(settings, state.actions);
      // A chosen action that was deleted ends up here too, and so does slot 2 when there is only
      // one action: "Action 2", "Empty".
      if (!action) return unavailable('Zap', t('Action {n}', { n: slotOf(settings) }), t('Empty'));
      // Only an explicit false turns the key off; an action that doesn't say counts as enabled.
      return action.enabled === false
        ? unavailable('Zap', action.name, t('Off'))
        : { icon: 'Zap', label: action.name };
    },
  },
} satisfies DeckKeys;
