import type { ShownMessage } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { PostChat } from '../../hub/index.ts';
import { hasForeignLink } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { Render } from './templates.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  render: Render;
  postChat: PostChat;
  /** Everybody who is new in this chat has just been greeted. */
  hasGreeted(platform: string): boolean;
}

/** Welcomes whoever writes for the first time ever. */
export function createGreeting({ store, render, postChat, hasGreeted }: Deps) {
  return async function greetFirstTimer(message: ShownMessage) {
    const { user, platform, channelId, firstTimeChatter } = message;
    const { enabled, greetings } = store.settings.sendaroBot;
    if (!firstTimeChatter || !user || hasGreeted(platform)) return;
    if (!enabled || !greetings.enabled || !greetings.firstTime.enabled) return;
    // Where names are free, some advertise.
    if (!own(greetings.platforms, platform) || hasForeignLink(toText(user))) return;
    const text = await render(greetings.firstTime.template || 'Welcome, @{user}! 👋', message);
    const words = { viewer: { ...message, text: '' } };
    if (text.trim()) await postChat(platform, text, { words, kind: 'greeting', user, channelId });
  };
}
