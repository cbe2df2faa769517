import { createInstagramAdapter } from '../../adapters/instagram.ts';
import { type BuildClient, createInstagram } from '../../connectors/instagram/index.ts';
import { buildClientFromSession, createInstagramAuth } from '../../connectors/instagramAuth/index.ts';
import { isStandIn } from '../../connectors/serviceAddresses.ts';
import { createHeard } from '../../lib/heard.ts';
import { mountInstagramRoutes } from '../routes/instagram.ts';
import type { Ground, Wired } from './ground.ts';

/** More than a live shows to whoever comes in. */
const HEARD_MAX = 500;

export function wireInstagram({ shell, services, store, crashLogger, hub, t, language }: Ground): Wired {
  const api = { address: services.instagramApi, realtime: !isStandIn('instagramApi', services) };
  const buildClient: BuildClient = session => buildClientFromSession(session, api);
  const instagramAuth = createInstagramAuth({ shell, t, language, addresses: services });
  const heard = createHeard({ userDataDir: shell.paths.userData(), platform: 'instagram', max: HEARD_MAX });
  const reader = createInstagram({ buildClient, heard, breadcrumb: crashLogger.breadcrumb });
  hub.platforms.register(createInstagramAdapter({ store, reader }));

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
        buildClient,
      }),
    stop() {
      reader.disconnect();
      return heard.flush();
    },
  };
}
