import type { Words } from '#shared/amountWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { PostChat, Said } from '../../hub/index.ts';
import { entryOf } from '../../lib/maps.ts';
import { hasForeignLink } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { Render } from './templates.ts';

/** Who else comes within a minute is one of a crowd, as after a raid: half of the chat would be greetings. */
const GREETED_A_MINUTE = 5;
const MINUTE_MS = 60_000;
/** So long, whoever begins with a command is answered first: YouTube takes one line a minute. */
const ANSWERED_MS = 2000;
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
  /** By chat, when the last newcomers came. No clock here can be put back. */
  const came = new Map<string, number[]>();

  function isOn(platform: string) {
    const { enabled, greetings } = store.settings.sendaroBot;
    return enabled && greetings.enabled && greetings.firstTime.enabled && own(greetings.platforms, platform);
  }
  function isInCrowd(platform: string) {
    const now = performance.now();
    const times = entryOf(came, platform, () => []);
    const isCrowd = times.length >= GREETED_A_MINUTE && now - times[0]! < MINUTE_MS;
    came.set(platform, [...times, now].slice(-GREETED_A_MINUTE));
    return isCrowd;
  }

  return async function greetFirstTimer(message: ShownMessage, { calls }: Pick<Said, 'calls'>) {
    const { user, platform, channelId, firstTimeChatter } = message;
    if (!firstTimeChatter || !user || hasGreeted(platform) || !isOn(platform)) return;
    // Where names are free, some advertise.
    if (hasForeignLink(toText(user)) || isInCrowd(platform)) return;
    const until = performance.now() + WELCOME_MS;
    if (calls().length > 0) await new Promise(resolve => setTimeout(resolve, ANSWERED_MS).unref());
    const { template } = store.settings.sendaroBot.greetings.firstTime;
    const text = await render(template || t('Welcome, @{user}! 👋'), message);
    const words = { viewer: { ...message, text: '' } };
    const isPast = () => !isOn(platform) || performance.now() > until;
    if (text.trim()) await postChat(platform, text, { words, kind: 'greeting', user, channelId, isPast });
  };
}
