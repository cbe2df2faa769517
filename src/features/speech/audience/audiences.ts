import { msg } from '#shared/msg.ts';
import { hasMembers, platformLabel } from '#shared/platforms/list.ts';
import type { Settings } from '#shared/settings/index.ts';
import {
  type CommonAudience,
  isCommon,
  READ_ALOUD_PLATFORMS,
  storedAudience,
} from '#shared/speechCatalog.ts';

type Chats = Settings['tts'];

/** Their chats never say who follows. The app knows who followed while it ran, and subscribers and moderators. */
const HIDES_FOLLOWERS = ['kick', 'rumble'];
export const hidesFollowers = (platform: string) => HIDES_FOLLOWERS.includes(platform);

const LABELS = new Map([
  ['everyone', msg('Everyone')],
  ['followers', msg('Followers')],
  ['subscribers', msg('Subscribers')],
  ['vip', msg('VIPs')],
  ['fansClub', msg('Fans Club')],
  ['topGifter', msg('Top gifters')],
]);
export const audienceLabel = (audience: string, platform = '') =>
  hasMembers(platform) && audience === 'subscribers' ? msg('Members') : (LABELS.get(audience) ?? audience);

export const enabledChats = (chats: Chats) =>
  READ_ALOUD_PLATFORMS.filter(platform => chats[platform]?.enabled === true);

/** What all chats that are read agree on, or all chats while none is read. Null when each has its own. */
export function commonAudience(chats: Chats): CommonAudience | null {
  const enabled = enabledChats(chats);
  const found = new Set(
    (enabled.length > 0 ? enabled : READ_ALOUD_PLATFORMS).map(platform => storedAudience(chats, platform)),
  );
  const [audience = ''] = found;
  return found.size === 1 && isCommon(audience) ? audience : null;
}

/** TikTok's videos have comments too: only what is said live is read. */
export const chatLabel = (platform: string) =>
  platform === 'tiktok' ? 'TikTok LIVE' : platformLabel(platform);
