import type { ActionTrigger } from '#shared/settings/actions.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import type { Fire } from './firing.ts';
import { numberOr } from './numberOr.ts';
import type { Saved } from './saved.ts';

const LEAST_SEC = 5;
/** A longer one would run without a pause. */
const MOST_MS = 2 ** 31 - 1;

interface Deps {
  saved: Pick<Saved, 'triggersOf'>;
  fire: Fire;
  isLive: () => boolean;
  /** Lines of the last five minutes. */
  chatPace: () => number;
}

type Found = ReturnType<Saved['triggersOf']>[number];
interface Clock {
  everyMs: number;
  timer: NodeJS.Timeout;
}

const intervalOf = ({ params }: ActionTrigger) =>
  Math.min(MOST_MS, Math.max(LEAST_SEC, numberOr(600, membersOf(params).intervalSec)) * 1000);
/** Older pages saved switches as text. */
const isOn = (value: unknown) => value !== 'false' && Boolean(value);

/** Actions that run every so often. */
export function createTimerTriggers({ saved, fire, isLive, chatPace }: Deps) {
  const clocks = new Map<string, Clock>();

  /** By action and trigger, as they are saved now. */
  const triggers = () =>
    new Map<string, Found>(
      saved.triggersOf('timer').map(found => [`${found.action.id}|${found.trigger.id}`, found]),
    );

  function tick(key: string) {
    const found = triggers().get(key);
    if (!found) return;
    const { onlyWhenLive, minChatActive } = membersOf(found.trigger.params);
    if ((isOn(onlyWhenLive) && !isLive()) || chatPace() < numberOr(0, minChatActive)) return;
    const message = { kind: 'event', type: 'timer', platform: 'timer', user: '' };
    fire({ ...found, message, reason: 'timer' });
  }

  function end(key: string) {
    clearInterval(clocks.get(key)?.timer);
    clocks.delete(key);
  }

  return {
    /** Leaves alone what hasn't changed: a reminder must come round while the streamer keeps changing settings. */
    rebuild() {
      const wanted = triggers();
      for (const key of clocks.keys()) if (!wanted.has(key)) end(key);
      for (const [key, { trigger }] of wanted) {
        const everyMs = intervalOf(trigger);
        if (clocks.get(key)?.everyMs === everyMs) continue;
        end(key);
        const timer = setInterval(() => guard('actions', 'timer', () => tick(key)), everyMs).unref();
        clocks.set(key, { everyMs, timer });
      }
    },
    stop() {
      for (const key of clocks.keys()) end(key);
    },
  };
}
