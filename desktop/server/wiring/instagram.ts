/*
 * Builds the Instagram connection in layers: the sign-in supplies the `fetch` that the site asks
 * with, and the reader reads the site through it. What was already heard is kept by the keeper, up
 * to a fixed number of entries, and handed to the reader. The hub gets an adapter around that
 * reader.
 */
import { createInstagramAdapter } from '../../adapters/instagram.ts';
import { createInstagram, createInstagramSite } from '../../connectors/instagram/index.ts';
import { createInstagramAuth } from '../../connectors/instagramAuth/index.ts';
import { createHeard } from '../../lib/savedSeen.ts';
import { mountInstagramRoutes } from '../routes/instagram.ts';
import type { Ground, Wired } from './ground.ts';

/** More than a live shows to whoever comes in. */
const HEARD_MAX = 500;

export function wireInstagram({
  shell,
  keeper,
  services,
  store,
  crashLogger,
  hub,
  t,
  language,
}: Ground): Wired {
  const address = services.instagram;
  const instagramAuth = createInstagramAuth({ shell, t, language, address });
  const site = createInstagramSite({ address, fetch: instagramAuth.fetch });
  const heard = createHeard({ keeper, platform: 'instagram', max: HEARD_MAX });
  const reader = createInstagram({ site, heard, breadcrumb: crashLogger.breadcrumb, t });
  hub.platforms.register(createInstagramAdapter({ store, reader }));

  // Only the session's id decides whether the account counts as connected: a stored user without
  // it doesn't. With no session at all, `obtainedAt` is 0. The session itself isn't part of the
  // answer.
  function view() {
    const { session, user } = store.instagramAuth;
    return { connected: Boolean(session?.sessionid), user, obtainedAt: session?.obtainedAt ?? 0 };
  }

  return {
    hello: { instagramAuth: view },
    routes: ({ route }) =>
      mountInstagramRoutes(route, {
        store,
        hub,
        instagramAuth,
        disconnect: reader.disconnect,
        site,
      }),
    stop: reader.disconnect,
  };
}
