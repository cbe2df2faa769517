/*
 * Signs in to Instagram, signs out, and tells whether the account is live. The store holds the
 * session, and the hub turns it into the view that pages see. Both sign-in and sign-out change the
 * store first and broadcast afterwards, because the view is worked out anew at each call.
 */
import { type InstagramSite, liveIdOf } from '../../connectors/instagram/index.ts';
import type { InstagramAuth } from '../../connectors/instagramAuth/index.ts';
import type { Hub } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Store } from '../../store/index.ts';
import type { Route } from '../router.ts';

interface Deps {
  store: Pick<Store, 'instagramAuth' | 'updateInstagramAuth' | 'connections'>;
  hub: Pick<Hub, 'broadcast' | 'connections' | 'onStatus' | 'signIn'>;
  instagramAuth: InstagramAuth;
  disconnect: () => void;
  site: InstagramSite;
}

export function mountInstagramRoutes(route: Route, deps: Deps) {
  const { store, hub, instagramAuth, disconnect, site } = deps;
  const view = () => hub.signIn('instagramAuth');

  function tellPages() {
    // The view can be missing, and then nothing is broadcast.
    const signIn = view();
    if (signIn) hub.broadcast('instagramAuth', { instagramAuth: signIn });
  }

  route('GET /api/instagram/status', view);
  route('POST /api/instagram/auth/start', async () => {
    const { session, user } = await instagramAuth.startInteractiveLogin();
    // If the login throws, this isn't reached and the stored session stays as it was. It must come
    // before the connection is applied below, so that connecting happens with the new session in
    // the store.
    store.updateInstagramAuth({ session, user });
    tellPages();
    await guard('instagram', 'apply', () =>
      hub.connections.apply({ instagram: store.connections.instagram }),
    );
    return { ok: true, user };
  });
  route('POST /api/instagram/auth/disconnect', async () => {
    store.updateInstagramAuth({ session: null, user: null });
    disconnect();
    await instagramAuth.clearLoginSession();
    hub.onStatus({ platform: 'instagram', state: 'needs_auth' });
    tellPages();
    return { ok: true, instagramAuth: view() };
  });
  route('GET /api/instagram/live-status', async () => {
    const { session } = store.instagramAuth;
    // Without a session id the site isn't asked at all.
    if (!session?.sessionid) return { connected: false, live: false };
    const broadcastId = liveIdOf(await site.live(session.dsUserId));
    // An empty id means no broadcast: live becomes false and broadcastId null instead of ''.
    return { connected: true, live: broadcastId !== '', broadcastId: broadcastId || null };
  });
}
