import type { ShieldState } from '#shared/contract/bot.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { TwitchAccount, TwitchActions } from '../../adapters/index.ts';
import type { Keeper } from '../../lib/keeper.ts';
import type { Store } from '../../store/index.ts';

interface Deps {
  keeper: Keeper;
  store: Pick<Store, 'settings'>;
  twitch: Pick<
    TwitchActions,
    'asChannel' | 'otherChannels' | 'clearChat' | 'getChatSettings' | 'setChatMode'
  >;
  broadcast: Broadcast;
}

interface Locked {
  /** Null: the first channel. */
  id: string | null;
  /** Its chat settings from before; null when they couldn't be read. */
  before: unknown;
}
const readLocked = (saved: unknown): Locked[] =>
  itemsOf(saved).map(channel => ({ id: toText(own(channel, 'id')) || null, before: own(channel, 'before') }));

type Step = [name: string, run: () => Promise<unknown>];

/**
 * Locks the chat of every Twitch channel down at once, and puts back later what was set before. Twitch lets apps switch
 * its own shield neither on nor off.
 */
export function createShield({ keeper, store, twitch, broadcast }: Deps) {
  const { setChatMode } = twitch;
  const file = keeper.file({ name: 'shield.json', area: 'shield', content: () => locked });
  /** On disk before a chat is changed, and until the shield is down: nothing else knows how it was. */
  let locked: Locked[] = readLocked(file.load());
  let isUp = locked.length > 0;
  function keep(channels: Locked[]) {
    locked = channels;
    file.saveAtOnce();
  }
  /** How chats were that Twitch didn't put back. The next time, they would be taken for the streamer's own settings. */
  const leftLocked = new Map<Locked['id'], unknown>();
  let last: { up: boolean; done: Promise<ShieldState> } | null = null;

  /** Answers the steps that Twitch refused. What was refused holds up nothing else. */
  async function runShieldSteps(steps: Step[], account: TwitchAccount | null) {
    const failed: string[] = [];
    for (const [name, run] of steps) {
      try {
        await run();
      } catch (error) {
        const where = account ? `${name} (${account.name})` : name;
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
        const id = account?.id ?? null;
        const before = leftLocked.get(id) ?? (await twitch.getChatSettings().catch(() => null));
        keep([...locked, { id, before }]);
        failed.push(...(await runShieldSteps(steps, account)));
      });
    }
    return failed;
  }

  /** A channel that was switched off meanwhile keeps its lockdown. */
  async function lower() {
    const now = await twitch.otherChannels();
    const failed: string[] = [];
    for (const { id, before } of locked) {
      // Its key may have been renewed.
      const current = id === null ? null : now.find(account => account.id === id);
      if (current === undefined) continue;
      const steps = restore(before);
      const refused = await twitch.asChannel(current, () => runShieldSteps(steps, current));
      failed.push(...refused);
      if (refused.length === steps.length) leftLocked.set(id, before);
      else leftLocked.delete(id);
    }
    keep([]);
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
