import { own, toNumber } from '#shared/settings/rules.ts';
import type { TwitchBotIrc } from '../../connectors/twitchBotIrc.ts';
import type { TwitchClips } from '../../connectors/twitchClips.ts';
import type { TwitchEvents } from '../../connectors/twitchEvents/index.ts';
import type { Hub } from '../../hub/index.ts';
import type { NoteFail } from '../../logs/failNotes.ts';
import type { Store } from '../../store/index.ts';
import type { TwitchClients } from './clients.ts';
import type { ScopeCheck } from './scopeCheck.ts';

/** All that runs while the streamer is signed in. A start ends what ran before. */
export interface Readers {
  events: Pick<TwitchEvents, 'start' | 'close'>;
  clips: TwitchClips;
  presence: TwitchBotIrc;
}

interface Deps extends Readers {
  store: Pick<Store, 'twitchAuth'>;
  clients: Pick<TwitchClients, 'clientId' | 'twitchToken'>;
  hub: Pick<Hub, 'onChat' | 'onEvent' | 'onStatus' | 'tell' | 'emit' | 'connections' | 'outbound'>;
  ensureUser(): Promise<unknown>;
  check: ScopeCheck;
  /** The address of the service's relay; without one, the bot stays away. */
  relay: string;
  noteFail: NoteFail;
}

/** For the streamer's actions alone. */
function hypeTrain(type: string, event: unknown) {
  const moment = /\.(begin|end)$/.exec(type)?.[1] ?? 'progress';
  const goal = toNumber(own(event, 'goal'));
  return {
    type: `hype_train_${moment}`,
    platform: 'twitch',
    level: toNumber(own(event, 'level')) || 1,
    total: toNumber(own(event, 'total')) || 0,
    percent: goal > 0 ? Math.round((100 * (toNumber(own(event, 'progress')) || 0)) / goal) : 0,
  };
}

/** Twitch has no switch among the connections: being signed in is what starts its chat and events. */
export function createTwitchReading(deps: Deps) {
  const { store, clients, hub, events, clips, presence, ensureUser, check, relay, noteFail } = deps;
  const { signIn } = hub.outbound;
  const checkScopes = () =>
    check.refreshTwitchScopeGap().catch(error => void noteFail('twitch.scope-check', error));

  let ended = false;
  /** What was learnt for an earlier one says nothing of the sign-in that is used now. */
  let run = 0;

  function stop() {
    run++;
    events.close();
    clips.close();
    presence.stop();
  }

  async function applyTwitchEvents() {
    run++;
    await ensureUser();
    // The app may have quit meanwhile.
    if (ended) return;
    checkScopes();
    const { tokens, user, eventsEnabled } = store.twitchAuth;
    const paused = hub.connections.isPaused('twitch');
    if (paused || !tokens?.access_token || !user?.user_id || !eventsEnabled) {
      stop();
      hub.onStatus(paused ? hub.connections.pausedStatus('twitch') : { platform: 'twitch', state: 'idle' });
      return;
    }

    const mine = ++run;
    const { onChat, onEvent } = hub;
    const channel = { clientId: clients.clientId(), userId: user.user_id, getToken: clients.twitchToken };
    events.start({
      ...channel,
      onChat,
      onEvent,
      onStatus(status) {
        // For a borrowed key, the account may have another one: only the check tells whether the sign-in is over.
        const isOpen = status.state === 'needs_auth' && Boolean(store.twitchAuth.tokens?.fromAccount);
        hub.onStatus({ ...status, platform: 'twitch', ...(isOpen && { state: 'reconnecting' }) });
        if (status.state === 'needs_auth') checkScopes();
      },
      onPoll: (type, event) => hub.tell('twitchVote', type, event),
      onHype: (type, event) => hub.emit(hypeTrain(type, event)),
    });
    clips.start({ ...channel, onEvent });
    presence.start({
      relay,
      channelLogin: user.login,
      channelId: user.user_id,
      getUserToken: clients.twitchToken,
      async onUserTokenRejected() {
        await checkScopes();
        if (mine !== run) return;
        // An expired sign-in has a notice of its own.
        signIn.rejected({ notify: !(check.gap().tokenInvalid && store.twitchAuth.eventsEnabled) });
      },
      onUserTokenAccepted: signIn.accepted,
    });
  }

  return {
    applyTwitchEvents,
    stop,
    end() {
      ended = true;
      stop();
    },
  };
}
