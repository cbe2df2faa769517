import type { PostChatResult } from '#shared/contract/bot.ts';
import type { ShownMessage, TwitchStats } from '#shared/contract/hub.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { BotTimer } from '#shared/settings/sendaroBot/index.ts';
import type { PostChat, Stream } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { entryOf } from '../../lib/maps.ts';
import {
  computeIntervalMs,
  inScheduleWindow,
  isExhausted,
  makeTimerState,
  pickMessage,
  type TimerState,
  zonedClock,
} from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { BotModule } from './module.ts';
import type { Render } from './templates.ts';

const TICK_MS = 15_000;
/** Ticks are never exact: one that comes a moment early would cost the post a whole further one. */
const EARLY_MS = 100;

/** Where apps can post at all. */
const POSTABLE: readonly string[] = platformIds({ can: 'canSend' });

interface Deps {
  store: Pick<Store, 'settings'>;
  postChat: PostChat;
  render: Render;
  /** The one that viewers have; null while none runs. */
  stream: () => Pick<Stream, 'platforms' | 'category'> | null;
  twitchStats: () => Pick<TwitchStats, 'gameName'>;
  t: Translate;
}

interface Waiting extends TimerState {
  dueAt: number;
  /** By chat, how many lines it had when the timer last posted there. */
  linesBefore: Map<string, number>;
  /** What the streamer had chosen then. */
  plan: string;
}

/** Nobody can put this clock back. */
const now = () => performance.now();
const plain = (name: string | undefined) => name?.trim().toLowerCase();

/** Posts the streamer's messages again and again, in each chat as long as people write there. */
export function createBotTimers({ store, postChat, render, stream, twitchStats, t }: Deps) {
  const states = new Map<string, Waiting>();
  const bot = () => store.settings.sendaroBot;
  const lines = new Map<string, number>();
  let lastPost = Number.NEGATIVE_INFINITY;
  let lastTick = now();
  let ticker: NodeJS.Timeout | undefined;

  const planOf = ({ intervalMin, offsetMin }: BotTimer) => `${intervalMin} ${offsetMin}`;
  const wait = (timer: BotTimer, ms = computeIntervalMs(timer)) => ({
    dueAt: now() + ms,
    plan: planOf(timer),
  });

  /** The first post may have a wait of its own. */
  function arm(timer: BotTimer, before: TimerState = makeTimerState()): Waiting {
    const isFirst = before.last === null && timer.offsetMin > 0;
    return {
      ...before,
      ...wait(timer, isFirst ? timer.offsetMin * 60_000 : undefined),
      linesBefore: new Map(lines),
    };
  }

  function chats() {
    const switchedOn = Object.entries(bot().platforms).flatMap(([platform, on]) => (on ? [platform] : []));
    const postable = switchedOn.filter(platform => POSTABLE.includes(platform));
    // The others are tried only by themselves, for the reason that they give.
    return postable.length > 0 ? postable : switchedOn;
  }
  /** Where enough was written since its last post. While a stream runs elsewhere, nobody reads a chat without one. */
  function lively({ minChatLines }: BotTimer, { linesBefore }: Waiting) {
    const platforms = stream()?.platforms;
    const least = (chat: string) =>
      platforms && !platforms[chat] ? Math.max(1, minChatLines) : minChatLines;
    return chats().filter(chat => (lines.get(chat) ?? 0) - (linesBefore.get(chat) ?? 0) >= least(chat));
  }

  function mayPost(timer: BotTimer, state: Waiting) {
    const { onlyWhenLive, schedule, games } = timer;
    if (now() < state.dueAt - EARLY_MS) return false;
    if (isExhausted(timer, state) || now() - lastPost < bot().timerSpacingSec * 1000 - EARLY_MS) return false;
    const live = stream();
    const category = plain(live?.category || twitchStats().gameName);
    return (
      (live !== null || !onlyWhenLive) &&
      inScheduleWindow(schedule, zonedClock()) &&
      (games.length === 0 || games.some(game => plain(game) === category))
    );
  }

  /** A post that waits for its turn, or for the platform, holds up those behind it. */
  async function post(timer: BotTimer, state: Waiting, targets: readonly string[]): Promise<PostChatResult> {
    const failed = (error: string) => ({ ok: false, error });
    // Sent by hand, it may come again.
    const again = isExhausted(timer, state) && { noRepeatPerStream: false };
    const picked = pickMessage({ ...timer, ...again }, state);
    if (!picked) return failed(t('This timer has no message to post. Add one under Messages.'));
    state.sent.add(picked.index);
    lastPost = now();
    if (targets.length === 0) {
      return failed(t("The bot is off on every platform. Turn one on on the bot's General page."));
    }

    const account = timer.account === 'inherit' ? undefined : timer.account;
    const { id, enabled } = timer;
    const meta = {
      words: 'ours',
      kind: 'timer',
      account,
      // It was switched off or deleted before its turn came. One that was off is sent by hand.
      isPast: () => !bot().timers.some(one => one.id === id && (one.enabled || !enabled)),
    } as const;
    const results: PostChatResult[] = [];
    for (const platform of targets) {
      const text = await render(picked.text, { platform: platform as PlatformId }, { commandName: 'timer' });
      if (text.trim()) results.push(await postChat(platform, text, meta));
    }
    const last = results.at(-1);
    if (!last) return failed(t('The message came out empty. Check its words under Messages.'));
    if (results.every(({ notSignedIn }) => notSignedIn)) {
      return failed(t("Not sent: sign in to Twitch, Kick or YouTube on the bot's General page first."));
    }
    return results.find(({ ok }) => ok) ?? last;
  }

  /** Its next wait begins first: a post may take longer than a tick. */
  function fire(timer: BotTimer, state: Waiting, targets: readonly string[]) {
    Object.assign(state, wait(timer));
    for (const chat of targets) state.linesBefore.set(chat, lines.get(chat) ?? 0);
    return post(timer, state, targets);
  }

  async function tick() {
    const passed = now() - lastTick;
    lastTick += passed;
    const { enabled, timers } = bot();
    for (const timer of timers) {
      const state = states.get(timer.id);
      const isOn = enabled && timer.enabled;
      // Its wait stands still, or all would post at once when the bot is back.
      if (!isOn && state) state.dueAt += passed;
      if (!isOn || timer.messages.length === 0) continue;
      if (state?.plan !== planOf(timer)) {
        states.set(timer.id, arm(timer, state));
        continue;
      }
      const targets = mayPost(timer, state) ? lively(timer, state) : [];
      if (targets.length > 0) await guard('bot/timers', 'fire', () => fire(timer, state, targets));
    }
  }

  return {
    noteChat({ platform, kind, automatedEcho, sentTo }: ShownMessage) {
      // Counting what the app posts, the bot would talk to itself in an empty chat.
      if (kind !== 'event' && !automatedEcho && !sentTo) lines.set(platform, (lines.get(platform) ?? 0) + 1);
    },
    onStreamOnline() {
      for (const { sent } of states.values()) sent.clear();
    },
    /** Posts it now, whatever its schedule says. */
    async fireNow(id: string): Promise<PostChatResult> {
      const timer = bot().timers.find(one => one.id === id);
      if (!timer) return { ok: false, error: t("This timer isn't saved yet. Try again in a moment.") };
      try {
        return await fire(
          timer,
          entryOf(states, id, () => arm(timer)),
          chats(),
        );
      } catch (error) {
        return { ok: false, error: (error as Error).message };
      }
    },
    apply() {
      ticker ??= setInterval(() => guard('bot/timers', 'tick', tick), TICK_MS);
    },
    stop() {
      clearInterval(ticker);
      ticker = undefined;
    },
  } satisfies BotModule & Record<string, unknown>;
}
export type BotTimers = ReturnType<typeof createBotTimers>;
