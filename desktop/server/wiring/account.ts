/*
 * Joins the account's lent sign-ins to the parts of the app that use them. When a sign-in changes,
 * applied restarts whatever depends on that platform and then broadcasts the new view; when the
 * list of further channels changes, extrasChanged hands it to the extra channels. The two sides
 * need each other: channels takes its tokens from account, and account's callbacks reach channels.
 * A shared stopped flag quiets most of these callbacks once the app is closing.
 */
import type { AccountConnectionsView } from '#shared/contract/accountConnections.ts';
import { createExtraChannels } from '../../adapters/index.ts';
import { createAccountConnections } from '../../features/account/connections/index.ts';
import type { AccountPlatform } from '../../signIns/index.ts';
import { mountAccountConnectionRoutes } from '../routes/accountConnections.ts';
import type { Ground, Platforms, Wired } from './ground.ts';

/** The sign-ins that the streamer's Sendaro account lends, and the channels beside the first of each platform. */
export function wireAccount(ground: Ground, platforms: Platforms) {
  const { shell, store, cloud, hub, isLive, crashLogger, t } = ground;
  const { kick, youtube } = platforms;
  const { twitch, events } = platforms.twitch;
  const tell = (view: AccountConnectionsView) =>
    hub.broadcast('accountConnections', { accountConnections: view });

  function ranOut() {
    // expires_in is in seconds and obtained_at in milliseconds: 3600 obtained at 1,000,000 runs
    // out at 4,600,000. Without expires_in the token never counts as run out; with it but no
    // obtained_at, it counts from 1970 and so has long run out.
    const { expires_in, obtained_at = 0 } = store.twitchAuth.tokens ?? {};
    return expires_in !== undefined && Date.now() >= obtained_at + expires_in * 1000;
  }

  /** Whatever uses the platform's sign-in. Each also ends where none is left. */
  const restart: Record<AccountPlatform, () => unknown> = {
    async twitch() {
      hub.broadcast('auth', { twitchAuth: twitch.safeAuthSnapshot() });
      await twitch.applyTwitchEvents();
      void platforms.twitch.viewers.poll();
    },
    // Kick's chat is read by the channel's name.
    kick() {
      kick.follows.start();
      kick.session.announce();
    },
    youtube() {
      hub.broadcast('youtubeAuth', { youtubeAuth: youtube.signIn.view() });
      hub.connections.applyPlatform('youtube');
    },
  };
  let stopped = false;

  // The callbacks may use channels only once it is assigned further down. Calling extrasChanged
  // while this is still being created would throw.
  const account = createAccountConnections({
    store,
    cloud,
    isLive,
    ownWorks: {
      twitch: () => !twitch.gap().tokenInvalid && !ranOut(),
      kick: () => !kick.session.view().authExpired,
      youtube: () => !youtube.signIn.authExpired(),
    },
    // Twitch keeps its switch with the sign-in, the others with their connections.
    platformOn: platform =>
      platform === 'twitch' ? store.twitchAuth.eventsEnabled : store.connections[platform].enabled,
    async applied(platform) {
      if (stopped) return;
      try {
        await restart[platform]();
      } finally {
        // Also told when the restart fails, so that windows don't keep an old view. The error
        // still goes on to the caller.
        tell(account.view());
      }
    },
    lent(platform) {
      if (platform === 'twitch' && !stopped) void twitch.keyLent();
    },
    extrasChanged(rows) {
      if (stopped) return;
      channels.set(rows);
      tell(account.view());
    },
    changed: tell,
    settled() {
      if (!stopped) kick.followAccount();
    },
    logFail: crashLogger.logFail,
    t,
  });

  const channels = createExtraChannels({
    connectors: { twitch: events.create, kick: kick.createChat, youtube: youtube.createExtraChat },
    clientId: twitch.ownClientId,
    token: account.extraToken,
    onChat: hub.onChat,
    onEvent: hub.onEvent,
    isPaused: hub.connections.isPaused,
  });

  const wired: Wired = {
    accounts: { ...channels, token: account.extraToken, isSwitchedOff: account.isSwitchedOff },
    routes: ({ route }) => mountAccountConnectionRoutes(route, { accounts: account, shell }),
    start: account.start,
    stop() {
      // Set first, so that a callback set off by the stopping itself starts nothing again.
      stopped = true;
      account.stop();
      channels.stopAll();
    },
  };
  return { ...wired, signIns: account, channels };
}
