import type { YoutubeSignIn } from '#shared/contract/signIns.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { YoutubeChat } from '../../connectors/youtube/index.ts';
import { channelOf, loginProblem, type YoutubeAuth } from '../../connectors/youtubeAuth/index.ts';
import type { Hub } from '../../hub/index.ts';
import { orElse } from '../../lib/guard.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import type { AskAccount } from '../account.ts';
import { watchTokens } from '../lateAnswer.ts';
import type { PendingSignIn } from '../pending.ts';
import type { YoutubeClients } from './clients.ts';
import { createYoutubeTokens } from './tokens.ts';

export { createYoutubeClients, type YoutubeClients } from './clients.ts';

const OWN_PROJECT = 'youtube_own_project';

interface Deps {
  store: Pick<Store, 'youtubeAuth' | 'updateYoutubeAuth'>;
  auth: YoutubeAuth;
  clients: YoutubeClients;
  chat: Pick<YoutubeChat, 'disconnect' | 'currentChat'>;
  hub: Pick<Hub, 'broadcast' | 'onStatus' | 'connections'>;
  notifications: Notifications;
  account: AskAccount;
  t: Translate;
}

/** The streamer's YouTube sign-in: made, renewed, shown and ended. */
export function createYoutubeSignIn(deps: Deps) {
  const { store, auth, clients, chat, hub, notifications, account, t } = deps;
  const tokens = createYoutubeTokens({ store, auth, clients, notifications, account, t });

  function view(): YoutubeSignIn {
    const { tokens: saved, user, eventsEnabled } = store.youtubeAuth;
    const clientId = clients.clientId();
    return {
      hasClientId: clientId !== '',
      clientId,
      clientIdOverride: clients.own(),
      ownRequired: !clients.sharedOn,
      hasClientSecret: clientId !== '' && clients.clientSecret(clientId) !== '',
      eventsEnabled: eventsEnabled !== false,
      user,
      connected: Boolean(saved?.access_token),
      fromAccount: Boolean(saved?.fromAccount),
      authExpired: tokens.authExpired(),
      liveChat: orElse(null, chat.currentChat),
    };
  }
  const tell = () => hub.broadcast('youtubeAuth', { youtubeAuth: view() });

  /** Chat ends with the sign-in that it was read with. */
  function letGo() {
    chat.disconnect();
    hub.onStatus({ platform: 'youtube', state: 'needs_auth' });
    tell();
  }

  return {
    ...tokens,
    view,

    /** Null when there is none that could work. */
    async getAccessToken(options?: { forceRefresh: boolean }) {
      // Nothing asks YouTube for anything then.
      if (hub.connections.isPaused('youtube')) throw new Error(t('YouTube is paused until Sendaro updates'));
      return tokens.getAccessToken(options);
    },

    /** With the code that Google handed to the browser. */
    async complete(code: string, { cid = clients.connectClientId(), verifier = '' }: PendingSignIn) {
      const fresh = await auth.exchangeCode(cid, clients.clientSecret(cid), code, verifier);
      const answer = await auth.askChannel(fresh.access_token);
      const problem = loginProblem(fresh.scope ?? '', answer);
      // The grant stays: revoking it would end the streamer's sign-in on the service's website too.
      if (problem) return { ok: false, error: t(problem.text, problem.vars) } as const;
      const user = channelOf(answer);
      store.updateYoutubeAuth({
        ...(cid !== store.youtubeAuth.clientId && { clientSecret: '' }),
        clientId: cid,
        tokens: {
          access_token: fresh.access_token,
          refresh_token: fresh.refresh_token,
          expires_in: fresh.expires_in || 3600,
          scope: fresh.scope ?? '',
          token_type: fresh.token_type || 'Bearer',
          obtained_at: Date.now(),
        },
        user,
      });
      notifications.resolveByKey(OWN_PROJECT);
      tell();
      hub.connections.applyPlatform('youtube');
      return { ok: true, user } as const;
    },

    async signOut() {
      const { tokens: saved } = store.youtubeAuth;
      const signIns = saved?.fromAccount ? account() : null;
      if (signIns) await signIns.disconnect('youtube');
      else if (saved?.fromAccount) {
        store.updateYoutubeAuth({ tokens: null, user: null, ownBackup: null, accountOff: true });
      } else store.updateYoutubeAuth({ tokens: null, user: null });
      // Whoever has signed in anew while the account answered stays signed in.
      if (!store.youtubeAuth.tokens) letGo();
      // Last: Google may take its time, and a new sign-in must not be lost to it.
      if (saved && !saved.fromAccount) await auth.revoke(saved.access_token);
    },

    /** The streamer's own Google project, or none. It needs a new sign-in. */
    changeClient(client: { clientId: string; clientSecret?: string }) {
      store.updateYoutubeAuth({ ...client, tokens: null, user: null });
      letGo();
    },

    /** After the channel's name or picture changed. Null when YouTube doesn't tell. */
    async refreshChannel(token: string) {
      const isCurrent = watchTokens(() => store.youtubeAuth);
      const user = await auth.getMyChannel(token);
      if (user && isCurrent()) store.updateYoutubeAuth({ user });
      tell();
      return user;
    },

    /** At the start, before YouTube connects. */
    dropSharedLogin() {
      if (!clients.isSharedLogin()) {
        if (clients.sharedOn) notifications.resolveByKey(OWN_PROJECT);
        return;
      }
      console.log(
        '[youtube] signed out of the shared sign-in: this streamer needs their own Google project now',
      );
      store.updateYoutubeAuth({ tokens: null, clientId: '', clientSecret: '' });
      notifications.add({
        ...SIGN_IN_NOTICE,
        title: t('YouTube needs a one-time setup'),
        body: t(
          "Sendaro's shared YouTube limit kept running out, so for now each streamer connects YouTube with a free Google project of their own. Open Platforms → YouTube and follow the steps (about 5 minutes).",
        ),
        link: { connections: 'youtube' },
        dedupKey: OWN_PROJECT,
      });
    },
  };
}
export type YoutubeSignIns = ReturnType<typeof createYoutubeSignIn>;
