import type { Words } from '#shared/amountWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { platformRate } from '#shared/sendRate.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { PostChat } from '../../hub/index.ts';
import { entryOf } from '../../lib/maps.ts';
import { hasForeignLink } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { Render } from './templates.ts';

/** Who else comes within a minute is one of a crowd, as after a raid: half of the chat would be greetings. */
const GREETED_MOST = 5;
/** Greetings may fill so much of what a chat has room for: YouTube takes few lines a day, and then none. */
const SHARE = 1 / 6;
const MINUTE_MS = 60_000;
/** Later, nobody is new any more. */
const WELCOME_MS = 2 * MINUTE_MS;

interface Deps {
  store: Pick<Store, 'settings'>;
  render: Render;
  postChat: PostChat;
  /** Everybody who is new in this chat has just been greeted. */
  hasGreeted(platform: string): boolean;
  viewerWords: Pick<Words, 't'>;
}

/** Welcomes whoever writes for the first time ever. */
export function createGreeting({ store, render, postChat, hasGreeted, viewerWords: { t } }: Deps) {
  /** By chat, when the last newcomers came, and were greeted. No clock here can be put back. */
  const chats = new Map<string, { came: number[]; greeted: number[] }>();

  function isOneTooMany(platform: string) {
    const now = performance.now();
    const { came, greeted } = entryOf(chats, platform, () => ({ came: [], greeted: [] }));
    const isFull = (times: readonly number[], ms: number) =>
      times.length === GREETED_MOST && now - times[0]! < ms;
    function note(times: number[]) {
      times.push(now);
      if (times.length > GREETED_MOST) times.shift();
    }
    const isCrowd = isFull(came, MINUTE_MS);
    note(came);
    const rate = platformRate(platform);
    const lineMs = rate ? rate.windowMs / rate.maxMessages : 0;
    if (isCrowd || isFull(greeted, (GREETED_MOST * lineMs) / SHARE)) return true;
    note(greeted);
    return false;
  }

  return async function greetFirstTimer(message: ShownMessage) {
    const { user, platform, channelId, firstTimeChatter } = message;
    const { enabled, greetings } = store.settings.sendaroBot;
    if (!firstTimeChatter || !user || hasGreeted(platform)) return;
    if (!enabled || !greetings.enabled || !greetings.firstTime.enabled) return;
    // Where names are free, some advertise.
    if (!own(greetings.platforms, platform) || hasForeignLink(toText(user)) || isOneTooMany(platform)) return;
    const until = performance.now() + WELCOME_MS;
    const text = await render(greetings.firstTime.template || t('Welcome, @{user}! 👋'), message);
    const words = { viewer: { ...message, text: '' } };
    const isPast = () => performance.now() > until;
    if (text.trim()) await postChat(platform, text, { words, kind: 'greeting', user, channelId, isPast });
  };
}
