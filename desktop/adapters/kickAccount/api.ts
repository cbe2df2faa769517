import type { Translate } from '#shared/platforms/capabilities.ts';
import type { KickAuth } from '../../connectors/kickAuth/index.ts';
import { categoryMatch } from '../../platforms/index.ts';
import type { KickSession } from './session.ts';

/** Another Kick account of the streamer's, which acts instead of the first one. */
export interface KickAccount {
  token: string;
  broadcaster: string;
}

interface Deps {
  session: KickSession;
  kick: KickAuth;
  t: Translate;
}

/** Many a "Night_Owl" lives at kick.com/night-owl. */
const asInAddress = (name: string) => name.toLowerCase().replaceAll('_', '-');

/** Kick's names of what an edit changed. */
const CHANGED: Record<string, string> = {
  stream_title: 'title',
  category_id: 'category',
  custom_tags: 'tags',
};

/** All that the app does on Kick, with a key that works and in the right channel. */
export function createKickApi({ session, kick, t }: Deps) {
  async function token(as?: KickAccount | null) {
    const key = as ? as.token : await session.token();
    if (!key) throw new Error('kick token unavailable');
    return key;
  }

  async function channel(as?: KickAccount | null): Promise<KickAccount> {
    if (as) return as;
    const broadcaster = await session.broadcaster();
    if (!broadcaster) throw new Error('kick not connected');
    return { token: await token(), broadcaster };
  }

  return {
    async sendChat(text: string, type: 'user' | 'bot' = 'user', as?: KickAccount | null) {
      const here = await channel(as);
      return kick.sendChat(here.token, here.broadcaster, text, type);
    },
    async banUser(userId: string, reason = '', as?: KickAccount | null) {
      const here = await channel(as);
      return kick.banUser(here.token, here.broadcaster, userId, { reason });
    },
    /** Kick counts in whole minutes. */
    async timeoutUser(userId: string, seconds: number, reason = '', as?: KickAccount | null) {
      const here = await channel(as);
      const durationMin = Math.max(1, Math.ceil((seconds || 0) / 60));
      return kick.banUser(here.token, here.broadcaster, userId, { durationMin, reason });
    },
    async unbanUser(userId: string, as?: KickAccount | null) {
      const here = await channel(as);
      await kick.unbanUser(here.token, here.broadcaster, userId);
    },
    deleteMessage: async (messageId: string, as?: KickAccount | null) =>
      kick.deleteMessage(await token(as), messageId),

    /** Why stream info can't be edited right now; empty when it can. */
    streamInfoUnavailable() {
      if (!session.connected()) return t('Connect Kick in Platforms first.');
      if (session.hasScope('channel:write')) return '';
      return t('Reconnect Kick in Platforms to allow editing stream info.');
    },
    async getChannelInfo() {
      const broadcaster = await session.broadcaster();
      return kick.getChannel(await token(), broadcaster);
    },
    /** Of this channel, by the name in its address. Null where somebody else is signed in, or nobody. */
    async ownChannel(name: string) {
      if (!session.connected()) return null;
      const found = await kick.getChannel(await token(), await session.broadcaster());
      return asInAddress(found.slug) === asInAddress(name) ? found : null;
    },
    searchCategories: async (query: string) => kick.searchCategories(await token(), query),
    /** `category` is a name. Where Kick has none that is close, nothing changes. */
    async updateChannelInfo(
      { title, category = '', tags }: { title?: string; category?: string; tags?: readonly string[] },
      as?: KickAccount | null,
    ) {
      const key = await token(as);
      let categoryId: string | undefined;
      if (category) {
        const match = categoryMatch.best(category, await kick.searchCategories(key, category));
        if (!match.best || !match.confident) {
          throw new Error(
            t('Kick has no category close to "{category}". Pick one from the Kick list.', { category }),
          );
        }
        categoryId = match.best.id;
      }
      const { updated } = await kick.updateChannel(key, { title, categoryId, tags });
      return { updated: updated.map(name => CHANGED[name] ?? name) };
    },

    async getStreamKey() {
      if (!session.connected()) throw new Error(t('Connect Kick in Platforms first.'));
      if (!session.hasScope('streamkey:read')) {
        throw new Error(t('Reconnect Kick in Platforms to allow reading your stream key.'));
      }
      const key = await session.token();
      if (!key) throw new Error(t("Kick's sign-in expired. Reconnect Kick in Platforms."));
      return kick.getStreamKey(key, await session.broadcaster());
    },
  };
}
export type KickApi = ReturnType<typeof createKickApi>;
