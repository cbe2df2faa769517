/*
 * Builds the steps that move things on stream: timers, goals, chat polls, the wheel and custom
 * scenes. A step reads its fields from the call, passes them to the widget service concerned and
 * turns the answer into a log line, a skip or a failure. A poll or wheel that is busy counts as
 * skipped, not failed. Nothing is remembered here between runs.
 */
import { choicesOf } from '#shared/choicesOf.ts';
import type { CustomScenes } from '../../widgets/customScenes.ts';
import type { Goals } from '../../widgets/goals/index.ts';
import type { Polls } from '../../widgets/polls/index.ts';
import type { StreamTimers } from '../../widgets/timers/index.ts';
import type { Wheel } from '../../widgets/wheelSpin.ts';
import { ON_SCREEN } from '../expand.ts';
import { numberOr } from '../numberOr.ts';
import { orError, type Steps } from './step.ts';

interface Deps {
  timers: Pick<StreamTimers, 'list' | 'control'>;
  goals: Pick<Goals, 'adjust'>;
  polls: Pick<Polls, 'startChatPoll' | 'endChatPoll'>;
  wheel: Pick<Wheel, 'spin'>;
  customScenes: Pick<CustomScenes, 'has' | 'playFor'>;
}

/** What moves on stream. */
export function createWidgetSteps({ timers, goals, polls, wheel, customScenes }: Deps): Steps {
  /** By id or name. Where there is only one, it needs none. */
  function findTimer(wanted: string) {
    const all = timers.list();
    // With no name given and two timers there is no telling which is meant, so none is found.
    if (!wanted) return all.length === 1 ? all[0] : undefined;
    // An id wins over a name, so a timer named like another's id can't take its place. Names match
    // in any case, and of two equal ones the first in the list is taken.
    return (
      all.find(({ id }) => id === wanted) ??
      all.find(({ name }) => name.toLowerCase() === wanted.toLowerCase())
    );
  }

  return {
    timer_control: orError('timer error', ({ fill, log, failed }) => {
      const wanted = fill('timerId', 'name').trim();
      const timer = findTimer(wanted);
      if (!timer) return failed(`timer_control: timer "${wanted}" not found`);
      // An empty field means "start".
      const action = fill('action').trim().toLowerCase() || 'start';
      const seconds = numberOr(0, fill('seconds'));
      const answer = timers.control(timer.id, action, seconds);
      // The timer was found a moment ago, yet control may still refuse or give no answer.
      if (!answer?.ok) return failed(`timer error: ${answer?.error ?? 'it is gone'}`);
      const { name, state, remainingMs } = answer.timer;
      // Seconds are shown only for the actions that use them here: "add" with 30 logs "add 30s",
      // while "start" logs no amount.
      const amount = action === 'add' || action === 'set' ? ` ${seconds}s` : '';
      log(`timer "${name}" ${action}${amount} -> ${state}, ${Math.floor(remainingMs / 1000)}s left`);
    }),

    goal_adjust: orError('goal error', ({ message, fill, number, log, failed }) => {
      const wanted = fill('goalId', 'name').trim();
      const by = number('by', 1);
      const goal = goals.adjust(wanted, by, message);
      if (!goal) return failed(`goal_adjust: goal "${wanted}" not found`);
      const { title, current, target } = goal;
      // A negative number brings its own sign: -2 is logged as "-2", 3 as "+3".
      log(`goal "${title}" ${by < 0 ? '' : '+'}${by} -> ${current}/${target}`);
    }),

    poll_start: orError('poll error', ({ fill, number, log, failed, skipped }) => {
      const options = choicesOf(fill('options', ON_SCREEN));
      const question = fill('question', ON_SCREEN);
      const answer = polls.startChatPoll({ question, options, durationSec: number('durationSec', 60) });
      // The count comes from the poll that was started, not from the options passed in.
      if (answer.ok) log(`chat poll started (${answer.poll.options.length} options)`);
      else (answer.isBusy ? skipped : failed)(`poll error: ${answer.error}`);
    }),
    poll_end: orError('poll error', ({ log }) => {
      polls.endChatPoll('action');
      log('chat poll ended');
    }),

    wheel_spin: orError('wheel error', ({ message, fill, log, failed, skipped }) => {
      const answer = wheel.spin(choicesOf(fill('entries', ON_SCREEN)), message);
      if (!answer.ok) return (answer.isBusy ? skipped : failed)(`wheel error: ${answer.error}`);
      // The winner is known before the wheel stops: 4500 ms is logged as "lands in 4.5s".
      log(`wheel spinning -> "${answer.winner}" (lands in ${answer.durationMs / 1000}s)`);
    }),

    custom_scene_play({ message, fill, log, failed }) {
      const sceneId = fill('sceneId').trim();
      if (!sceneId) return failed('custom_scene_play: missing sceneId');
      // Checked before playing, so an unknown scene gets a message of its own.
      if (!customScenes.has(sceneId)) return failed(`custom_scene_play: scene "${sceneId}" not found`);
      const { user } = customScenes.playFor(sceneId, message);
      log(`custom scene play -> ${sceneId} (user=${user || '-'})`);
    },
  };
}
