import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { type StreamTimerView, TIMER_ACTIONS } from '#shared/contract/timers.ts';
import { asText, notFalse, strict, toNumber, toText, whole } from '#shared/settings/rules.ts';
import { section } from '#shared/settings/schema.ts';
import { MAX_SEC, type StreamTimer, sanitizeTimerItems, timeLeft } from '#shared/settings/timers.ts';
import type { Emit } from '../../../hub/index.ts';
import { newId } from '../../../lib/newId.ts';
import { normalize, type Wake } from '../../../platforms/index.ts';
import type { Store } from '../../../store/index.ts';
import { readAddTime, secondsFor } from './addTime.ts';
import { watchClock } from './clock.ts';
import { add, control, rest } from './time.ts';

const TICK_MS = 500;
/** A timer that ran out longer ago came back with a backup, or the computer slept: its actions would only surprise. */
const LATE_MS = 10 * 60_000;

interface Deps {
  store: Pick<Store, 'settings' | 'persist' | 'persistSoon'>;
  broadcast: Broadcast;
  emit: Emit;
  wake: Pick<Wake, 'isAsleep'>;
}

type Controlled = { ok: true; timer: StreamTimerView } | { ok: false; error: string };

const length = whole(0, MAX_SEC, 0);

/** What a page may change of a timer. Only members that were sent are kept; the defaults make a new one. */
const readTimerPatch = section({
  name: asText(80, 'Timer'),
  durationSec: strict(value => length(value) || undefined, 300),
  showOnOverlay: notFalse,
  finishedText: asText(120),
  maxSec: length,
  addTime: readAddTime,
});

/**
 * The countdowns on stream. Each page counts by itself from the end that it was told, so nothing is sent while a timer
 * merely runs. The records live in the settings, where a restore or the account may put new ones at any time: they are
 * looked up at every call and changed in place.
 */
export function createStreamTimers({ store, broadcast, emit, wake }: Deps) {
  const pcClock = watchClock(wake.isAsleep);
  const items = () => {
    const all = store.settings.timers.items;
    const step = pcClock.wasSetBy();
    if (step === 0) return all;
    // The same time is left, and every page is told when it is over by the new clock.
    for (const timer of all) if (timer.state === 'running') timer.endsAt += step;
    store.persist();
    for (const timer of all) show(timer);
    return all;
  };
  const find = (id: string) => items().find(timer => timer.id === id);
  let clock: NodeJS.Timeout | undefined;

  function view(timer: StreamTimer): StreamTimerView {
    const serverNow = Date.now();
    return { ...timer, remainingMs: timeLeft(timer, serverNow), serverNow };
  }
  function show(timer: StreamTimer) {
    const shown = view(timer);
    broadcast('timerUpdate', { timer: shown });
    return shown;
  }
  function changed(timer: StreamTimer) {
    store.persist();
    return show(timer);
  }

  const runOut = () => items().filter(({ state, endsAt }) => state === 'running' && endsAt <= Date.now());

  function tick() {
    for (const timer of runOut()) {
      const isLate = Date.now() - timer.endsAt > LATE_MS;
      rest(timer, 'finished', 0);
      changed(timer);
      if (isLate) continue;
      const { id: timerId, name } = timer;
      emit({ type: 'timer_finished', platform: 'timer', timerId, timerName: name, value: name });
    }
  }

  return {
    /** What ran out while the app was closed is over: nobody waits for its actions any more. */
    start() {
      for (const timer of runOut()) rest(timer, 'finished', 0);
      clock ??= setInterval(tick, TICK_MS).unref();
    },
    stop() {
      clearInterval(clock);
      clock = undefined;
    },

    list: () => items().map(view),
    /** Null when there is no room for another one. */
    create(sent: unknown): StreamTimerView | null {
      if (items().length >= sanitizeTimerItems.most) return null;
      const { maxSec, addTime, ...fields } = { ...readTimerPatch.defaults, ...readTimerPatch(sent) };
      const timer: StreamTimer = {
        id: newId('tm'),
        ...fields,
        state: 'idle',
        endsAt: 0,
        remainingMs: fields.durationSec * 1000,
        maxSec,
        addTime: { ...readAddTime.defaults, ...addTime },
      };
      items().push(timer);
      return changed(timer);
    },
    /** Null when there is no such timer. A new length changes the time left only before the start. */
    update(id: string, sent: unknown): StreamTimerView | null {
      const timer = find(id);
      if (!timer) return null;
      const { addTime, ...patch } = readTimerPatch(sent) ?? {};
      Object.assign(timer, patch, { addTime: { ...timer.addTime, ...addTime } });
      if (patch.durationSec && timer.state === 'idle') timer.remainingMs = patch.durationSec * 1000;
      return changed(timer);
    },
    remove(id: string): boolean {
      const at = items().findIndex(timer => timer.id === id);
      if (at < 0) return false;
      items().splice(at, 1);
      store.persist();
      broadcast('timerRemove', { timerId: id });
      return true;
    },
    /** Null when there is no such timer. `seconds` counts for "add" and "set" only. */
    control(id: string, action: unknown, seconds?: unknown): Controlled | null {
      const timer = find(id);
      if (!timer) return null;
      const known = TIMER_ACTIONS.find(name => name === toText(action).toLowerCase());
      if (!known) return { ok: false, error: `unknown timer action "${toText(action)}"` };
      const isChanged = control(timer, known, toNumber(seconds) || 0, Date.now());
      return { ok: true, timer: isChanged ? changed(timer) : view(timer) };
    },

    /** Real events only; a test never comes here. */
    processEvent(message: ShownMessage) {
      if (message.kind !== 'event' || !store.settings.timers.enabled) return;
      const event = normalize(message);
      for (const timer of items()) {
        if (timer.state !== 'running' || !timer.addTime.enabled) continue;
        const seconds = secondsFor(event, timer.addTime);
        if (!(seconds > 0)) continue;
        add(timer, seconds, Date.now());
        store.persistSoon();
        show(timer);
      }
    },
  };
}
export type StreamTimers = ReturnType<typeof createStreamTimers>;
