/*
 * Presses for the wheel, polls, predictions, timers and the streamer's own actions. What can't be
 * done is refused with a short hint at the reason, and predictions only open the app's page for
 * them.
 */
import { actionOf } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import { done, type Press, refused } from './press.ts';

/** Games on stream, and the streamer's own actions. */
export function funPresses({ store, wheel, polls, timers, runAction, openAppPage, t }: Handed) {
  return {
    wheel() {
      if (wheel.isSpinning()) return refused(t('Spinning now'));
      return wheel.spin().ok ? done(t('Spinning')) : refused(t('Empty wheel'));
    },
    poll({ shown }) {
      // Going by what was shown, a key that offered to start a poll never ends one.
      if (shown.fun?.poll) {
        polls.endChatPoll('manual');
        return done();
      }
      const [first] = store.settings.polls.saved;
      if (!first) return refused(t('Open Polls'));
      // One that has begun meanwhile is what was wanted.
      polls.startChatPoll(first);
      return done();
    },
    prediction({ now }) {
      if (!now.twitch?.connected) return refused(t('Add Twitch'));
      openAppPage('polls');
      return done(t('See the app'));
    },
    timer({ shown }) {
      const timer = timers.list().find(({ showOnOverlay }) => showOnOverlay);
      if (!timer) return refused(t('Open Timer'));
      const { running = false, left = 0 } = shown.fun?.timer ?? {};
      // A running timer pauses, one stopped with 30 left resumes, and one with nothing left starts
      // afresh.
      timers.control(timer.id, running ? 'pause' : left > 0 ? 'resume' : 'start');
      return done();
    },
    action({ now, settings }) {
      const action = actionOf(settings, now.actions);
      if (!action) return refused(t('Empty'));
      // Only an explicit false counts as off; an action without the field still runs.
      if (action.enabled === false) return refused(t('Off'));
      return runAction(action.id) ? done(t('Started')) : refused(t('Empty'));
    },
  } satisfies Record<string, Press>;
}
