import { cut, isList, own, toText } from '#shared/settings/rules.ts';
import type { KickAuth } from '../../connectors/kickAuth/index.ts';
import type { Store } from '../../store/index.ts';
import type { KickSession } from './session.ts';

interface Deps {
  store: Pick<Store, 'kickAuth' | 'updateKickAuth'>;
  session: KickSession;
  kick: KickAuth;
  now?: () => number;
}

/** Of what Kick says, which may be a whole web page. */
const LOGGED = 300;

/** Kick names the new subscription in one of three places, or not at all. */
function idOf(answer: unknown) {
  const data = own(answer, 'data');
  const entry = isList(data) ? data[0] : data;
  return (
    toText(own(entry, 'subscription_id')) ||
    toText(own(entry, 'id')) ||
    toText(own(answer, 'id')) ||
    'pending'
  );
}

/** Kick's promise to tell the relay of every follow, with its name. */
export function createFollowSubscription({ store, session, kick, now = Date.now }: Deps) {
  let appKey = { token: '', client: '', until: 0 };

  async function appToken() {
    const { id, secret } = session.client();
    const client = `${id} ${secret}`;
    if (appKey.client !== client || now() >= appKey.until) {
      const { access_token, expires_in } = await kick.appAccessToken(id, secret);
      appKey = { token: access_token, client, until: now() + (Math.max(60, expires_in) - 60) * 1000 };
    }
    return appKey.token;
  }

  /**
   * A sign-in that is borrowed from the account belongs to another Kick app, which would send the follows elsewhere.
   * The streamer's own app may ask for itself.
   */
  async function keyFor(app: boolean) {
    if (!app) return session.token();
    try {
      return await appToken();
    } catch (error) {
      console.warn("[kick/auth] couldn't get an app token from your Kick app:", (error as Error).message);
      return null;
    }
  }

  /** Takes the one that exists, else makes one. */
  async function find(token: string, broadcaster: string, app: boolean) {
    const known = (await kick.listSubscriptions(token)).find(
      one =>
        [own(one, 'event'), own(one, 'name')].includes('channel.followed') &&
        (!app || toText(own(one, 'broadcaster_user_id')) === broadcaster),
    );
    if (known) return toText(own(known, 'id')) || 'pending';
    const made = idOf(await kick.subscribeFollows(token, broadcaster, { app }));
    console.log('[kick/auth] Kick now tells who follows');
    return made;
  }

  return {
    /** What comes after `isOver` is not kept: it belongs to an earlier sign-in. */
    async make(broadcaster: string, isOver: () => boolean) {
      const app = session.borrowed();
      const token = await keyFor(app);
      if (!token || isOver()) return;
      try {
        const subscriptionId = await find(token, broadcaster, app);
        if (isOver() || subscriptionId === store.kickAuth.subscriptionId) return;
        store.updateKickAuth({ subscriptionId });
        session.announce();
      } catch (error) {
        const { message, status, body, payload } = error as Error & Record<string, unknown>;
        console.warn('[kick/auth] asking Kick to tell of follows failed:', message, {
          status,
          body: cut(toText(body), LOGGED),
          payload,
        });
      }
    },

    async end() {
      const { subscriptionId } = store.kickAuth;
      if (!subscriptionId || subscriptionId === 'pending') return;
      const token = await session.token();
      if (token) await kick.deleteSubscription(token, subscriptionId).catch(() => {});
    },
  };
}
export type FollowSubscription = ReturnType<typeof createFollowSubscription>;
