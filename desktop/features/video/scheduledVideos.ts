import type { Translate } from '#shared/platforms/capabilities.ts';
import { afterRun, MAX_SCHEDULES, type VideoSchedule } from '#shared/relay/videoStartTimes.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Store } from '../../store/index.ts';
import type { Playback } from './playback.ts';

const LOOK_EVERY_MS = 15_000;
/** What is later is missed. */
const MOST_LATE_MS = 10 * 60_000;

interface Deps {
  store: Pick<Store, 'relay' | 'setRelayVideoSchedules'>;
  playback: Pick<Playback, 'start' | 'isBusy' | 'noteFailure'>;
  /** The relay's media server is still on its way, or a private test waits for its stream. */
  mustWait: () => boolean;
  notify(text: string, tone: 'info' | 'error'): void;
  /** The same for what nobody may have been there to read: it waits for a window. */
  leaveWord(text: string): void;
  /** A moment, as the streamer reads it. */
  say(at: number): string;
  t: Translate;
  publish(): void;
}

/** Starts video streams at their set times, while the app is open. */
export function createScheduledVideos(deps: Deps) {
  const { store, playback, mustWait, notify, leaveWord, say, t, publish } = deps;
  let timer: NodeJS.Timeout | undefined;
  let isOpen = false;
  /** Due, and made to wait. */
  const held = new Set<string>();

  const all = () => store.relay.videoSchedules;

  function save(list: readonly VideoSchedule[]) {
    store.setRelayVideoSchedules(list);
    arm();
    publish();
  }

  function arm() {
    clearTimeout(timer);
    if (isOpen && all().length > 0) timer = setTimeout(look, 0);
  }

  async function play(schedule: VideoSchedule) {
    try {
      if (await playback.start(schedule)) notify(t('Your scheduled video went live.'), 'info');
    } catch (error) {
      playback.noteFailure(error);
      notify(t("Your scheduled video couldn't start: {message}", { message: messageOf(error) }), 'error');
    }
  }

  function run(schedule: VideoSchedule, now: number) {
    const when = say(schedule.startAt);
    if (now - schedule.startAt > MOST_LATE_MS && !held.has(schedule.id)) {
      leaveWord(t("Your scheduled video didn't start: this PC or the app was off at {when}.", { when }));
    } else if (playback.isBusy()) {
      const text = t('Your video scheduled for {when} was skipped: another video was already playing.', {
        when,
      });
      notify(text, 'error');
    } else void play(schedule);
    held.delete(schedule.id);
  }

  function look() {
    const now = Date.now();
    const due = all()
      .filter(({ startAt }) => startAt <= now)
      .filter(({ id, startAt }) => {
        const waits = now - startAt <= MOST_LATE_MS && mustWait();
        if (waits) held.add(id);
        return !waits;
      })
      .sort((a, b) => a.startAt - b.startAt);
    if (due.length > 0) {
      // It has its next start, or is gone, before anything can go wrong.
      store.setRelayVideoSchedules(
        all().flatMap(schedule => (due.includes(schedule) ? (afterRun(schedule, now) ?? []) : schedule)),
      );
      for (const schedule of due) run(schedule, now);
      publish();
    }
    if (isOpen && all().length > 0) timer = setTimeout(look, LOOK_EVERY_MS);
  }

  return {
    /** The soonest first. */
    sorted: () => all().toSorted((a, b) => a.startAt - b.startAt),
    checkRoom() {
      if (all().length < MAX_SCHEDULES) return;
      throw new Error(
        t('You can have up to {max} scheduled streams. Cancel one first.', { max: MAX_SCHEDULES }),
      );
    },
    add: (schedule: VideoSchedule) => save([...all(), schedule]),
    /** Without an id, all of them. */
    cancel: (id?: string) => save(id === undefined ? [] : all().filter(schedule => schedule.id !== id)),
    /** One without a video goes. */
    forgetVideo(gone: string) {
      if (!all().some(({ ids }) => ids.includes(gone))) return;
      save(
        all()
          .map(schedule => ({ ...schedule, ids: schedule.ids.filter(id => id !== gone) }))
          .filter(({ ids }) => ids.length > 0),
      );
    },
    /** The relay is up: what waited for it begins. */
    onRelay: () => held.size > 0 && arm(),
    start() {
      isOpen = true;
      arm();
    },
    stop() {
      isOpen = false;
      clearTimeout(timer);
    },
  };
}
export type ScheduledVideos = ReturnType<typeof createScheduledVideos>;
