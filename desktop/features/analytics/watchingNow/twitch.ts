import type { TwitchStats } from '#shared/contract/hub.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../../connectors/serviceAddresses.ts';
import type { Helix } from '../../../connectors/twitchAuth.ts';
import type { Hub } from '../../../hub/index.ts';
import { guard } from '../../../lib/guard.ts';
import { SHARED_BOT_LOGIN } from '../../../platforms/botRules/index.ts';
import type { Store } from '../../../store/index.ts';
import { createStatsGuard } from './statsGuard.ts';
import { createTwitchBots } from './twitchBots.ts';
import { type Chatter, readChatters } from './twitchChatters.ts';
import { createTwitchModerators } from './twitchModerators.ts';
import type { AskChannel } from './twitchPages.ts';
import { createTwitchRefusals } from './twitchRefusals.ts';

const POLL_MS = 30_000;
const MODERATORS_MS = 5 * 60_000;
/** Between two looks at the moderators for a page that asks. */
const ASKED_MS = 10_000;

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'twitchBotAuth' | 'settings'>;
  hub: Pick<Hub, 'audience' | 'live' | 'onEvent' | 'noteTwitchRecord'>;
  addresses: Pick<ServiceAddresses, 'twitchBots'>;
  helix: Helix;
  /** Of the key in use. */
  clientId: () => string;
  getToken: () => Promise<string | null>;
  /** Twitch has turned the stored key down for good. */
  isDead: () => boolean;
  /** Twitch refuses the key: somebody should find out why. */
  onRefused: () => void;
  /** The service's relay posts as the shared bot. */
  relay: { configured(): boolean };
  retryMs?: number;
}

/** Asks Twitch every half minute whether the streamer is live, how many people watch, and who is in the chat. */
export function createTwitchViewers(deps: Deps) {
  const { store, hub, helix, clientId, getToken, isDead, onRefused, relay } = deps;
  const statsGuard = createStatsGuard({ name: 'TWITCH', retryMs: deps.retryMs });
  const refusals = createTwitchRefusals();
  const note = (what: string, status: number, scope: string) => {
    if (refusals(what, status, scope) && status === 401) onRefused();
  };
  const bots = createTwitchBots(deps);
  const moderators = createTwitchModerators(note);
  /** Who was there at the last look. Nobody is announced before there was one. */
  let before: { userId: string; logins: Set<string> } | null = null;
  let timer: NodeJS.Timeout | undefined;
  let running: Promise<void> | null = null;

  /** The channel to ask about; null while nobody is signed in. */
  function channel() {
    const { tokens, user } = store.twitchAuth;
    const signedIn = tokens?.access_token && user?.user_id && clientId() && !isDead();
    return signedIn ? { userId: user.user_id, login: user.login.toLowerCase() } : null;
  }

  const ask: AskChannel = async path => {
    const token = await getToken();
    if (!token) throw new Error('no Twitch sign-in right now');
    return helix(clientId(), token, path);
  };

  function announce(people: Chatter[], userId: string) {
    const known = before?.userId === userId ? before.logins : null;
    before = { userId, logins: new Set(people.map(({ login }) => login)) };
    for (const { id, login, name } of people) {
      if (!known || known.has(login)) continue;
      guard('TWITCH', 'synthetic join dispatch', () =>
        hub.onEvent({
          kind: 'event',
          type: 'join',
          platform: 'twitch',
          user: name,
          userName: login,
          userId: id,
          avatarUrl: null,
          timestamp: Date.now(),
        }),
      );
    }
  }

  async function look({ userId, login }: NonNullable<ReturnType<typeof channel>>) {
    const isSame = () => channel()?.userId === userId;
    if (before && before.userId !== userId) moderators.forget();
    await moderators.refreshIfOlder(MODERATORS_MS, userId, ask);
    bots.refreshIfOld();

    const { status, chatters } = await readChatters(userId, ask);
    if (!isSame()) return;
    note('chatters', status, 'moderator:read:chatters');
    const people = (chatters ?? []).filter(
      one => one.login && one.login !== login && !bots.has(one.login) && !moderators.has(one.login),
    );
    if (chatters) announce(people, userId);

    const streams = await ask(`/streams?user_id=${encodeURIComponent(userId)}`);
    if (!isSame()) return;
    // A refusal says nothing about the stream: taken for its end, it would start every go-live automation again.
    if (streams.status !== 200) throw new Error(`HTTP ${streams.status}`);
    const stream = (own(streams.body, 'data') as unknown[] | undefined)?.[0];
    const live = stream !== undefined;
    const viewerCount = toNumber(own(stream, 'viewer_count')) || 0;
    const startedAt = toText(own(stream, 'started_at'));
    const title = toText(own(stream, 'title'));
    const gameName = toText(own(stream, 'game_name'));
    hub.audience.setTwitch({
      chatters: people.map(one => ({ user: one.name, login: one.login })),
      chattersTotal: people.length,
      hiddenCount: (chatters?.length ?? 0) - people.length,
      viewerCount,
      anonymous: Math.max(0, viewerCount - people.length),
      live,
      title,
      gameName,
      startedAt: startedAt || null,
      serverNow: Date.now(),
    });
    const since = Date.parse(startedAt) || 0;
    hub.live.setStream('twitch', { live, viewerCount, startedAt: since, title, category: gameName });
    hub.noteTwitchRecord(live);
  }

  function showNobody() {
    const nobody: TwitchStats = { chatters: [], chattersTotal: 0, viewerCount: 0, live: false, serverNow: 0 };
    hub.audience.setTwitch({ ...nobody, serverNow: Date.now() });
    hub.live.forget('twitch');
    hub.live.feedViewerGoal('twitch', 0);
    statsGuard.reset();
  }

  async function run() {
    const mine = channel();
    if (!mine) return showNobody();
    const { ok, stale } = await statsGuard.run(() => look(mine));
    if (!ok) hub.live.noteSilence('twitch');
    const stats = hub.audience.twitch();
    // The last numbers stay on screen, marked as such.
    if (stale && !stats.stale) hub.audience.setTwitch({ ...stats, stale: true, serverNow: Date.now() });
  }

  /** One look at a time: an older answer that comes last would announce people twice. */
  function poll() {
    running ??= run().finally(() => {
      running = null;
    });
    return running;
  }

  return {
    poll,
    start() {
      timer ??= setInterval(poll, POLL_MS).unref();
      poll();
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
    },

    /** Whether the shared bot may moderate, which it needs in order to post freely. */
    async botModStatus({ ask: anew = false } = {}) {
      const mine = channel();
      const { tokens, user } = store.twitchBotAuth;
      const status = {
        signedIn: mine !== null,
        needed: false,
        /** Null while nobody knows. */
        isMod: null as boolean | null,
        login: SHARED_BOT_LOGIN,
        /** The streamer's own bot account, which posts meanwhile. */
        fallback: (tokens?.access_token && user?.login) || '',
      };
      if (!mine || store.settings.sendaroBot.account !== 'bot' || !relay.configured()) return status;
      if (anew) await moderators.refreshIfOlder(ASKED_MS, mine.userId, ask);
      return {
        ...status,
        needed: true,
        isMod: moderators.isKnown() ? moderators.has(SHARED_BOT_LOGIN) : null,
      };
    },
  };
}
