import type { AlsoRefused } from '#shared/contract/streamInfo.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { TwitchActions } from '../adapters/index.ts';
import type { KickApi } from '../adapters/kickAccount/api.ts';
import type { YoutubeChat } from '../connectors/youtube/index.ts';
import type { YoutubeAuth } from '../connectors/youtubeAuth/index.ts';
import type { StreamInfoAdapter } from '../features/streamInfo/index.ts';
import type { Hub } from '../hub/index.ts';
import type { Store } from '../store/index.ts';

type OtherAccount = Awaited<ReturnType<Hub['connections']['otherAccounts']>>[number];

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'youtubeAuth'>;
  /** Edits its further channels by itself. */
  twitch: Pick<TwitchActions, 'getChannelInfo' | 'updateChannelInfo' | 'searchCategories'>;
  kick: Pick<KickApi, 'streamInfoUnavailable' | 'getChannelInfo' | 'updateChannelInfo' | 'searchCategories'>;
  youtube: {
    auth: Pick<YoutubeAuth, 'getVideoSnippet' | 'setVideoTitle'>;
    chat: Pick<YoutubeChat, 'currentChat'>;
    getAccessToken(): Promise<string | null>;
  };
  /** The platform's further accounts that are on and have a key that works. */
  otherAccounts: Hub['connections']['otherAccounts'];
  t: Translate;
}

/** How the stream info editor reaches each platform. */
export function createStreamInfoAdapters({ store, twitch, kick, youtube, otherAccounts, t }: Deps) {
  /** The same edit everywhere else. Answers who refused. */
  async function editOthers(platform: string, edit: (account: OtherAccount) => Promise<unknown>) {
    const answers = (await otherAccounts(platform)).map(async (account): Promise<AlsoRefused[]> => {
      try {
        await edit(account);
        return [];
      } catch (error) {
        return [{ name: account.name, error: (error as Error).message }];
      }
    });
    return (await Promise.all(answers)).flat();
  }

  const connectYoutube = () => t('Connect YouTube in Platforms first.');
  const noBroadcast = () =>
    t('No YouTube broadcast found yet. Turn YouTube on and start or schedule a stream first.');

  /** What YouTube's calls need. The stream may have ended since the editor was drawn. */
  async function broadcast() {
    const token = await youtube.getAccessToken();
    if (!token) throw new Error(connectYoutube());
    const { broadcastId } = youtube.chat.currentChat();
    if (!broadcastId) throw new Error(noBroadcast());
    return [token, broadcastId] as const;
  }

  return {
    twitch: {
      available() {
        const { tokens, user } = store.twitchAuth;
        return tokens?.access_token && user?.user_id ? '' : t('Connect Twitch in Platforms first.');
      },
      async read() {
        const { title, game_name: category, tags } = (await twitch.getChannelInfo()) ?? {};
        return { title, category, tags };
      },
      update: ({ title, category: gameName, tags }) => twitch.updateChannelInfo({ title, gameName, tags }),
      searchCategories: twitch.searchCategories,
    },

    kick: {
      available: kick.streamInfoUnavailable,
      read: kick.getChannelInfo,
      async update(patch) {
        const { updated } = await kick.updateChannelInfo(patch);
        const also = await editOthers('kick', ({ token, accountId: broadcaster }) =>
          kick.updateChannelInfo(patch, { token, broadcaster }),
        );
        return { updated, also };
      },
      searchCategories: kick.searchCategories,
    },

    youtube: {
      available() {
        if (!store.youtubeAuth.tokens?.access_token) return connectYoutube();
        return youtube.chat.currentChat().broadcastId ? '' : noBroadcast();
      },
      async read() {
        const snippet = await youtube.auth.getVideoSnippet(...(await broadcast()));
        return { title: toText(own(snippet, 'title')) };
      },
      async update({ title = '' }) {
        const { updated } = await youtube.auth.setVideoTitle(...(await broadcast()), title);
        const also = await editOthers('youtube', async ({ token, conn }) => {
          const broadcastId = (conn as YoutubeChat | null)?.currentChat().broadcastId;
          if (broadcastId) await youtube.auth.setVideoTitle(token, broadcastId, title);
        });
        return { updated, also };
      },
    },
  } satisfies Record<string, StreamInfoAdapter>;
}
