import type { Action, ActionTrigger } from '#shared/settings/actions.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { loginKey } from '#shared/viewerNames.ts';
import { entryOf } from '../../lib/maps.ts';
import { type PersonOf, viewerOf } from '../../platforms/index.ts';
import { numberOr } from './numberOr.ts';
import type { Happening } from './run.ts';

const REPLY_EVERY_MS = 3000;
const TOLD_MAX = 5000;

interface Fired {
  last?: number;
  /** By viewer, the one who fired it last at the end. */
  viewers: Map<string, number>;
}

const durationOf = (value: unknown) => Math.max(0, numberOr(0, value));
/** Events of the app's own tell their viewer's platform beside their own. */
function writerOf({
  viewerPlatform,
  platform,
  platformUserId,
  userId,
  userName,
  userLogin,
  user,
}: Happening) {
  return viewerOf({
    platform: toText(viewerPlatform) || toText(platform),
    platformUserId: toText(platformUserId) || toText(userId),
    userLogin: loginKey(userLogin || userName || user),
  });
}

/** The longest time for which any of its triggers asks who fired the action last. */
const memoryOf = ({ triggers, userCooldownMs }: Action) =>
  Math.max(
    ...[userCooldownMs, ...itemsOf(triggers).map(trigger => own(trigger, 'userCooldownMs'))].map(durationOf),
  );

/** How often an action may run, whichever of its triggers fires it. */
export function createCooldowns(personOf: PersonOf) {
  const fired = new Map<string, Fired>();
  /** By action and viewer, until when they know that they have to wait. */
  const told = new Map<string, number>();
  const replied = new Map<string, number>();

  function left(last: number | undefined, duration: number, now: number) {
    return last === undefined ? 0 : Math.max(0, duration - (now - last));
  }

  return {
    /** Milliseconds still to wait. 0 lets the action run, and counts it as run. */
    claimRun(action: Action, trigger: ActionTrigger, message: Happening): number {
      const now = performance.now();
      const state = entryOf(fired, action.id, (): Fired => ({ viewers: new Map() }));
      const { last, viewers } = state;
      const viewer = personOf(writerOf(message));
      const forAll = durationOf(trigger.cooldownMs) || durationOf(action.cooldownMs);
      const forViewer = durationOf(trigger.userCooldownMs) || durationOf(action.userCooldownMs);
      const wait = Math.max(left(last, forAll, now), viewer ? left(viewers.get(viewer), forViewer, now) : 0);
      if (wait > 0) return wait;

      state.last = now;
      viewers.delete(viewer);
      viewers.set(viewer, now);
      const since = now - memoryOf(action);
      for (const [name, at] of viewers) {
        if (at > since) break;
        viewers.delete(name);
      }
      return 0;
    },

    /** Whether this viewer may be told to wait: once in a cooldown, and never in a flood of replies. */
    mayReply({ id }: Action, message: Happening, wait: number): boolean {
      const now = performance.now();
      const pair = `${id}|${personOf(writerOf(message))}`;
      if ((told.get(pair) ?? 0) > now || now - (replied.get(id) ?? Number.NEGATIVE_INFINITY) < REPLY_EVERY_MS)
        return false;
      if (told.size > TOLD_MAX) for (const [known, until] of told) if (until <= now) told.delete(known);
      told.set(pair, now + Math.max(1000, wait));
      replied.set(id, now);
      return true;
    },
  };
}
export type Cooldowns = ReturnType<typeof createCooldowns>;
