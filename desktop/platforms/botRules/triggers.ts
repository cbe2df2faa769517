import { isList, own, toNumber, toText } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';

/** What the rules read of a command, the streamer's own and a built-in one alike. */
interface Triggered {
  name: string;
  aliases?: readonly string[];
  platforms?: Readonly<Record<string, boolean>>;
}

/** A platform that the command doesn't name is allowed. */
export const cmdAllowsPlatform = ({ platforms }: Triggered, platform: string) =>
  own(platforms, platform) !== false;

/** The word as it is typed in chat: "uptime" answers to "!uptime" too. Empty for a blank one. */
export function triggerOf(word: unknown) {
  const trigger = toText(word).trim().toLowerCase();
  return !trigger || trigger.startsWith('!') ? trigger : `!${trigger}`;
}

export const triggersFor = ({ name, aliases }: Triggered) =>
  [name, ...(isList(aliases) ? aliases : [])].map(triggerOf).filter(Boolean);

/** What stands behind the command, as typed; null when the trimmed line doesn't call it. */
export function matchCmd(line: string, command: Triggered): string | null {
  const typed = line.toLowerCase();
  const trigger = triggersFor(command).find(word => typed === word || typed.startsWith(`${word} `));
  if (trigger === undefined) return null;
  // Not by length: "İ" is longer in lower case.
  return line.split(' ').slice(trigger.split(' ').length).join(' ').trim();
}

const USERS_MAX = 20_000;

/** When each command was used last, by anybody and by each viewer. */
export function makeCooldowns(now: () => number = Date.now) {
  const fired = new Map<string, number>();
  const firedBy = new Map<string, number>();
  const keyOf = (name: string, user: string) => `${name}:${user.toLowerCase()}`;

  function isRunning(last: number | undefined, seconds: unknown) {
    if (last === undefined) return false;
    const passed = now() - last;
    // A use ahead of now comes from before the PC's clock was put back.
    return passed >= 0 && passed < (toNumber(seconds) || 0) * 1000;
  }

  return {
    /** Checking records nothing. */
    onCooldown: (name: string, user: string, globalSec: unknown, userSec: unknown) =>
      isRunning(fired.get(name), globalSec) || isRunning(firedBy.get(keyOf(name, user)), userSec),
    markFired(name: string, user: string) {
      fired.set(name, now());
      firedBy.set(keyOf(name, user), now());
      keepNewest(firedBy, USERS_MAX);
    },
    clear() {
      fired.clear();
      firedBy.clear();
    },
  };
}
export type Cooldowns = ReturnType<typeof makeCooldowns>;
