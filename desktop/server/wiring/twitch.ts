/*
 * Builds Twitch from the sign-in outwards: the auth object gives `helix`, the sign-in gives the
 * client id and token, and rewards, actions and viewer counts are made from these. The platform is
 * then registered with the hub under an adapter that has two of its functions set here. The
 * returned parts also serve other wiring, such as the widgets, which take `actions`.
 */
import { createHelixReward, createTwitchActions } from '../../adapters/index.ts';
import { createTwitchAdapter } from '../../adapters/twitch.ts';
import { createTwitchAuth, OPTIONAL_SCOPES, SCOPES } from '../../connectors/twitchAuth.ts';
import { createTwitchBotIrc } from '../../connectors/twitchBotIrc.ts';
import { createTwitchClips } from '../../connectors/twitchClips.ts';
import { createTwitchEvents } from '../../connectors/twitchEvents/index.ts';
import { createTwitchViewers } from '../../features/analytics/watchingNow/twitch.ts';
import { guard } from '../../lib/guard.ts';
import { createTwitchSignIn } from '../../signIns/index.ts';
import { mountRedemptionRoutes } from '../routes/redemptions.ts';
import { mountTwitchRoutes } from '../routes/twitch.ts';
import { mountTwitchRewardRoutes } from '../routes/twitchRewards.ts';
import type { Ground, Wired } from './ground.ts';

/** Twitch's chat, events and moderation, all of which start with a sign-in. */
export function wireTwitch(ground: Ground) {
  const { services: addresses, store, config, hub, wake, account, crashLogger, t } = ground;
  const { relay, health } = hub.outbound;
  const auth = createTwitchAuth({ addresses });
  const { helix } = auth;
  const events = createTwitchEvents({ addresses, helix, onWake: wake.onWake, t });

  // The three readers are made here and handed over. `events` is also returned to the caller, so
  // both work with the same object.
  const twitch = createTwitchSignIn({
    store,
    hub,
    config,
    auth,
    scopes: { required: SCOPES, optional: OPTIONAL_SCOPES },
    readers: { events, clips: createTwitchClips({ helix }), presence: createTwitchBotIrc({ addresses }) },
    account,
    noteFail: crashLogger.noteFail,
    t,
  });
  const { clientId, ownClientId } = twitch;
  const { extraAccount, otherAccounts } = hub.connections;
  const helixReward = createHelixReward({ store, clientId, helix });
  // `others` is a function, so the further accounts are looked up when an action needs them and
  // not once at wiring time.
  const actions = createTwitchActions({ store, auth, clientId, others: () => otherAccounts('twitch'), t });
  // Counts of viewers rest on the sign-in: it supplies the token, says whether it is dead, and is
  // told through `onRefused` when Twitch refuses a request.
  const viewers = createTwitchViewers({
    store,
    hub,
    addresses,
    helix,
    clientId,
    getToken: twitch.twitchToken,
    isDead: twitch.isDead,
    onRefused: twitch.refreshTwitchScopeGap,
    relay,
  });

  // The adapter is spread first, so `apply` and `askStream` below win over any it brings along.
  // Put the spread last and a function of the same name in it would replace them.
  hub.platforms.register({
    ...createTwitchAdapter({ store, clientId, ownClientId, auth, relay, botHealth: health, extraAccount, t }),
    // Being signed in is what connects it.
    apply: () => void guard('twitch', 'apply', twitch.applyTwitchEvents),
    askStream: viewers.poll,
  });

  const wired: Wired = {
    hello: {
      twitchAuth: twitch.safeAuthSnapshot,
      twitchBotAuth: twitch.botAuthSnapshot,
      sharedBot: twitch.sharedBotSnapshot,
    },
    routes({ route, app }) {
      mountTwitchRoutes(route, app, { ground, twitch, auth });
      mountTwitchRewardRoutes(route, { ground, twitch, auth, helixReward });
      mountRedemptionRoutes(route, { ground, twitch, auth, settle: actions.updateRedemptionStatus });
    },
    start() {
      // Only a note in the log. Viewer counting starts below whether a relay is configured or not.
      console.log(
        relay.configured()
          ? `[BOT] chat relay configured: ${config.CHAT_RELAY_URL}`
          : '[BOT] no CHAT_RELAY_URL: music replies will fall back to per-user bot / streamer account.',
      );
      viewers.start();
    },
    stop() {
      // The viewer counts go first because they take their token from the sign-in that stops after
      // them.
      viewers.stop();
      twitch.stop();
    },
  };
  return { ...wired, twitch, auth, events, actions, viewers, helixReward };
}
