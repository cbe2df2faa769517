import type { AlsoRefused } from '#shared/contract/streamInfo.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { TwitchActions } from '../adapters/index.ts';
import type { KickApi } from '../adapters/kickAccount/api.ts';
import type { YoutubeChat } from '../connectors/youtube/index.ts';
import type { YoutubeAuth } from '../connectors/youtubeAuth/index.ts';
import type { YoutubeLive } from '../features/relay/youtubeLive/index.ts';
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
    chat: Pick<YoutubeChat, 'openBroadcast'>;
    getAccessToken(): Promise<string | null>;
    /** What the simulcast makes there by itself. */
    live: Pick<YoutubeLive, 'broadcast' | 'nextTitle'> & {
      /** It will make the next broadcast, and call it as it is told here. */
      makesNext(): boolean;
    };
  };
  /** Something is sent, whoever gets it. */
  isStreaming: () => boolean;
  /** The platform's further accounts that are on and have a key that works. */
  otherAccounts: Hub['connections']['otherAccounts'];
  t: Translate;
}

/** How the stream info editor reaches each platform. */
export function createStreamInfoAdapters(deps: Deps) {
  const { store, twitch, kick, youtube, isStreaming, otherAccounts, t } = deps;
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

  /** YouTube calls a stream live for a while after its end, and its chat may be found minutes after its start. */
  const broadcastNow = () =>
    !isStreaming() && youtube.live.makesNext()
      ? null
      : (youtube.live.broadcast() ?? youtube.chat.openBroadcast());
  /** What YouTube's calls need; null where the next broadcast is still to be made. */
  async function broadcast() {
    const token = await youtube.getAccessToken();
    if (!token) throw new Error(connectYoutube());
    const id = broadcastNow();
    // The stream may have ended since the editor was drawn.
    if (!id && !youtube.live.makesNext()) throw new Error(noBroadcast());
    return id ? ([token, id] as const) : null;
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
        return broadcastNow() || youtube.live.makesNext() ? '' : noBroadcast();
      },
      async read() {
        const now = await broadcast();
        if (!now) return { title: youtube.live.nextTitle.get() };
        return { title: toText(own(await youtube.auth.getVideoSnippet(...now), 'title')) };
      },
      async update({ title = '' }) {
        const now = await broadcast();
        if (!now) youtube.live.nextTitle.set(title);
        const { updated } = now ? await youtube.auth.setVideoTitle(...now, title) : { updated: ['title'] };
        const also = await editOthers('youtube', async ({ token, conn }) => {
          const broadcastId = (conn as YoutubeChat | null)?.openBroadcast();
          if (broadcastId) await youtube.auth.setVideoTitle(token, broadcastId, title);
        });
        return { updated, also, ...(!now && { isForNext: true as const }) };
      },
    },
  } satisfies Record<string, StreamInfoAdapter>;
}
