import type { TwitchBotModStatus } from '#shared/contract/bot.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { queryPlatforms } from '#shared/platforms/list.ts';
import type { PlatformView } from '#shared/platforms/platformViews.ts';
import { capabilityOf } from '#shared/platforms/platformViews.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import type { BotSettings } from '../useBot.ts';

/** Whether the bot can answer in a chat, and what is missing. */
export interface Chat {
  id: PlatformId;
  label: string;
  /** The streamer lets the bot answer there. */
  on: boolean;
  /** The streamer has its chat read. */
  isUsed: boolean;
  /** `mod`: as the streamer, until the shared bot is a moderator. `unused`: nobody misses it. */
  state: 'ok' | 'mod' | 'signin' | 'unused' | 'unchecked' | 'readonly';
  reason: string;
}

export const canAnswer = ({ state }: Chat) => state === 'ok' || state === 'mod';

export function chatsOf(
  platforms: BotSettings['platforms'],
  views: readonly PlatformView[],
  twitchMod: TwitchBotModStatus | null,
): Chat[] {
  const known = queryPlatforms({ feature: 'bot', order: 'chat' });
  const isUsed = (id: PlatformId) => views.find(view => view.id === id)?.runtime?.enabled === true;
  /** There the bot answers, could after a sign-in, or never can. */
  const isElsewhere = known.some(
    ({ id }) => isUsed(id) && (platforms[id] === true || !capabilityOf(id, 'canSend', views, t).supported),
  );
  function stateOf(id: PlatformId): Pick<Chat, 'state' | 'reason'> {
    const { supported, available, reason } = capabilityOf(id, 'canSend', views, t);
    if (!supported) return { state: 'readonly', reason: t(reason) };
    const runtime = views.find(view => view.id === id)?.runtime;
    if (!runtime) return { state: 'unchecked', reason: '' };
    if (!available) return { state: isElsewhere && !runtime.enabled ? 'unused' : 'signin', reason };
    const needsMod = id === 'twitch' && twitchMod?.needed && twitchMod.isMod === false;
    return { state: needsMod ? 'mod' : 'ok', reason: '' };
  }
  return known.map(({ id, label }) => ({
    id,
    label,
    on: platforms[id] === true,
    isUsed: isUsed(id),
    ...stateOf(id),
  }));
}

export const namesOf = (chats: readonly Pick<Chat, 'label'>[]) => formatList(chats.map(({ label }) => label));
