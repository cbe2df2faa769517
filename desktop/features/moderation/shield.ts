import type { ShieldState } from '#shared/contract/bot.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { TwitchActions } from '../../adapters/index.ts';
import type { Keeper } from '../../lib/keeper.ts';
import type { Store } from '../../store/index.ts';

interface Deps {
  keeper: Keeper;
  store: Pick<Store, 'settings'>;
  twitch: Pick<
    TwitchActions,
    'asChannel' | 'otherChannels' | 'clearChat' | 'getChatSettings' | 'setChatMode'
  >;
  /** The streamer uses this further channel no longer. */
  isSwitchedOff: (id: string) => boolean;
  broadcast: Broadcast;
}

interface Locked {
  /** Null: the first channel. */
  id: string | null;
  name: string;
  /** Its chat settings from before; null when they couldn't be read. */
  before: unknown;
  /** The shield is down, but nothing was put back here: the next one would take the lockdown for the streamer's own. */
  isLeft: boolean;
}
const readLocked = (saved: unknown): Locked[] =>
  itemsOf(saved).map(channel => ({
    id: toText(own(channel, 'id')) || null,
    name: toText(own(channel, 'name')),
    before: own(channel, 'before'),
    isLeft: own(channel, 'isLeft') === true,
  }));

type Step = [name: string, run: () => Promise<unknown>];
const inChannel = (step: string, { id, name }: Pick<Locked, 'id' | 'name'>) =>
  id === null ? step : `${step} (${name || id})`;

/**
 * Locks the chat of every Twitch channel down at once, and puts back later what was set before. Twitch lets apps switch
 * its own shield neither on nor off.
 */
export function createShield({ keeper, store, twitch, isSwitchedOff, broadcast }: Deps) {
  const { setChatMode } = twitch;
  const file = keeper.file({ name: 'shield.json', area: 'shield', holds: 'list', content: () => locked });
  /** On disk before a chat is changed, and until it was put back: nothing else knows how it was. */
  let locked: Locked[] = readLocked(file.load());
  let isUp = locked.some(({ isLeft }) => !isLeft);
  function keep(channels: Locked[]) {
    locked = channels;
    file.saveAtOnce();
  }
  let last: { up: boolean; done: Promise<ShieldState> } | null = null;

  /** Answers the steps that Twitch refused. What was refused holds up nothing else. */
  async function runShieldSteps(steps: Step[], channel: Locked) {
    const failed: string[] = [];
    for (const [name, run] of steps) {
      try {
        await run();
      } catch (error) {
        const where = inChannel(name, channel);
        console.warn(`[shield] ${where} failed:`, (error as Error).message);
        failed.push(where);
      }
    }
    return failed;
  }

  function lockdown(): Step[] {
    const { clearChat, followerOnly, slowMode, subOnly, emoteOnly, ...times } = store.settings.shieldMode;
    const minutes = times.followerOnlyMinutes;
    const seconds = Math.max(3, times.slowSeconds);
    const steps: [wanted: boolean, ...Step][] = [
      [clearChat, 'clear chat', twitch.clearChat],
      [followerOnly, 'followers-only', () => setChatMode('follower_mode', true, { minutes })],
      [slowMode, 'slow mode', () => setChatMode('slow_mode', true, { seconds })],
      [subOnly, 'subs-only', () => setChatMode('subscriber_mode', true)],
      [emoteOnly, 'emote-only', () => setChatMode('emote_mode', true)],
    ];
    return steps.flatMap(([wanted, ...step]) => (wanted ? [step] : []));
  }

  /** Where they are unknown, every mode goes off. */
  function restore(before: unknown): Step[] {
    const was = (mode: string) => own(before, mode) === true;
    const minutes = toNumber(own(before, 'follower_mode_duration'));
    const seconds = toNumber(own(before, 'slow_mode_wait_time'));
    return [
      ['followers-only', () => setChatMode('follower_mode', was('follower_mode'), { minutes })],
      ['slow mode', () => setChatMode('slow_mode', was('slow_mode'), { seconds })],
      ['subs-only', () => setChatMode('subscriber_mode', was('subscriber_mode'))],
      ['emote-only', () => setChatMode('emote_mode', was('emote_mode'))],
    ];
  }

  async function raise() {
    const steps = lockdown();
    const failed: string[] = [];
    for (const account of [null, ...(await twitch.otherChannels())]) {
      await twitch.asChannel(account, async () => {
        const { id = null, name = '' } = account ?? {};
        const left = locked.find(channel => channel.id === id);
        const before = left ? left.before : await twitch.getChatSettings().catch(() => null);
        const channel = { id, name, before, isLeft: false };
        keep([...locked.filter(one => one !== left), channel]);
        failed.push(...(await runShieldSteps(steps, channel)));
      });
    }
    return failed;
  }

  /** A channel that was switched off meanwhile keeps its lockdown. */
  async function lower() {
    const now = await twitch.otherChannels();
    const failed: string[] = [];
    const left = locked.filter(({ isLeft }) => isLeft);
    for (const channel of locked.filter(({ isLeft }) => !isLeft)) {
      const { id, before } = channel;
      // Its key may have been renewed, or can't be had just now.
      const current = id === null ? null : now.find(account => account.id === id);
      if (id !== null && !current && isSwitchedOff(id)) continue;
      const steps = restore(before);
      const refused =
        current === undefined
          ? steps.map(([step]) => inChannel(step, channel))
          : await twitch.asChannel(current, () => runShieldSteps(steps, channel));
      failed.push(...refused);
      if (refused.length === steps.length) left.push({ ...channel, isLeft: true });
    }
    keep(left);
    return failed;
  }

  async function turn(up: boolean): Promise<ShieldState> {
    if (up === isUp) return { active: up, failed: [] };
    const state = { active: up, failed: await (up ? raise() : lower()) };
    isUp = up;
    broadcast('shieldMode', state);
    return state;
  }

  return {
    isActive: () => isUp,
    /** One after the other. Whoever wants what is wanted last already gets the same answer. */
    set(up: boolean): Promise<ShieldState> {
      if (last?.up === up) return last.done;
      const mine = { up, done: (last?.done ?? Promise.resolve()).then(() => turn(up)) };
      last = mine;
      return mine.done.finally(() => {
        if (last === mine) last = null;
      });
    },
  };
}
export type Shield = ReturnType<typeof createShield>;
