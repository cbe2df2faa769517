import type { ShownMessage } from '#shared/contract/hub.ts';
import { streamEvent } from '#shared/events.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';
import { sendaroBot } from '#shared/settings/sendaroBot/index.ts';
import { type TwitchActions, whyTwitchRefused } from '../../adapters/index.ts';
import type { Hub, PostChat } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Store } from '../../store/index.ts';
import type { AskTwitch } from './askTwitch.ts';
import type { Render } from './templates.ts';

/** Raiders write as soon as they come, and the thanks are meant for all of them. */
const GREETED_MS = 3 * 60_000;

interface Deps {
  store: Pick<Store, 'settings'>;
  askTwitch: AskTwitch;
  render: Render;
  postChat: PostChat;
  /** What the bot did, as its page lists it. */
  log: Hub['outbound']['chatEvents'];
  t: Translate;
}

/** Thanks whoever raids the channel, and tells chat of ad breaks. */
export function createRaidsAndAds({ store, askTwitch, render, postChat, log, t }: Deps) {
  const bot = () => store.settings.sendaroBot;
  /** By chat, when the last raid was thanked for. No clock here can be put back. */
  const thankedAt = new Map<string, number>();

  async function say(
    template: string,
    event: ShownMessage,
    value: unknown,
    kind: string,
    user: string | null,
    isPast: () => boolean,
  ) {
    const text = await render(template, event, { extra: { value } });
    const words = { viewer: event };
    const { channelId } = event;
    if (!text.trim()) return false;
    return (await postChat('twitch', text, { words, kind, user, channelId, isPast })).ok;
  }

  async function handleRaid(event: ShownMessage) {
    const raider = toText(event.fromUserLogin || event.fromUser || event.user);
    if (!raider) return;
    const { autoShoutout, autoAdSnooze, shoutoutTemplate } = bot().raid;

    async function ask(
      what: 'shoutout' | 'ad delay',
      text: string,
      request: (twitch: TwitchActions) => Promise<unknown>,
    ) {
      const attempt = { platform: 'twitch', user: raider, kind: 'raid', text };
      try {
        await askTwitch(event, request);
        log.add({ ...attempt, ok: true });
      } catch (error) {
        console.warn(`[bot/raid] ${what} failed:`, (error as Error).message);
        log.add({ ...attempt, ok: false, error: whyTwitchRefused(what, error, t) });
      }
    }

    async function shoutOut() {
      if (!event.simulated) {
        thankedAt.set(event.platform, performance.now());
        await ask('shoutout', t('Shoutout for @{user}', { user: raider }), twitch => twitch.shoutout(raider));
      }
      // Twitch turns many shoutouts down. That is no reason to say no thanks.
      const named = { ...event, user: toText(event.fromUser) || raider };
      const isPast = () => !bot().raid.autoShoutout;
      const isThanked = await say(shoutoutTemplate, named, toText(event.value), 'raid', raider, isPast);
      if (!isThanked) thankedAt.delete(event.platform);
    }

    await Promise.all([
      autoShoutout && shoutOut(),
      // Twitch gives three delays an hour: none for a try.
      autoAdSnooze &&
        !event.simulated &&
        ask('ad delay', t('Delay the next ad'), twitch => twitch.snoozeNextAd()),
    ]);
  }

  async function tellOfAds(event: ShownMessage) {
    const { alertOnStart, startTemplate } = bot().ads;
    const template = startTemplate || sendaroBot.defaults.ads.startTemplate;
    const isPast = () => !bot().ads.alertOnStart;
    if (alertOnStart) await say(template, event, toNumber(event.durationSeconds) || 0, 'ad', null, isPast);
  }

  return {
    /** Thanks for a raid have just greeted whoever is new in this chat. */
    hasGreeted: (platform: string) =>
      performance.now() - (thankedAt.get(platform) ?? Number.NEGATIVE_INFINITY) < GREETED_MS,
    onMessage(event: ShownMessage) {
      if (event.kind !== 'event' || event.platform !== 'twitch' || !bot().enabled) return;
      const { eventClass } = streamEvent(event);
      if (eventClass === 'raid') guard('bot/raid', 'answer', () => handleRaid(event));
      if (eventClass === 'ad_break') guard('bot/ads', 'notice', () => tellOfAds(event));
    },
  };
}
