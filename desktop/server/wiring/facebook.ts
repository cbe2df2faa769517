/*
 * Joins the Facebook reader with the adapter that the hub knows the platform by. Messages go from
 * the reader to the adapter; a change of state is first broadcast to the pages and then told to
 * the adapter.
 */
import { isOnAir } from '#shared/live.ts';
import { createFacebookAdapter } from '../../adapters/facebook.ts';
import { createFacebook } from '../../connectors/facebook/index.ts';
import { mountFacebookRoutes } from '../routes/facebook.ts';
import type { Ground, Wired } from './ground.ts';

export function wireFacebook({ shell, services, store, crashLogger, hub, wake, t }: Ground): Wired {
  const reader = createFacebook({
    shell,
    t,
    address: services.facebook,
    breadcrumb: crashLogger.breadcrumb,
    // `adapter` is made below, as it needs the reader itself. The arrow puts off the lookup, so
    // the reader mustn't call back while it is being created.
    onMessage: message => adapter.onMessage(message),
    onStateChange(status, isOver) {
      hub.broadcast('facebookStatus', { status });
      adapter.onStateChange(status, isOver);
    },
  });
  const adapter = createFacebookAdapter({ store, reader, t });
  hub.platforms.register(adapter);
  wake.onWake('facebook', reader.wake);

  return {
    on: { streamMoved: () => reader.noteStreaming(isOnAir(hub.live.view().phase)) },
    hello: { facebookStatus: reader.getStatus },
    routes: ({ route }) => mountFacebookRoutes(route, { facebook: reader, t }),
    start: reader.init,
    stop: reader.stop,
  };
}
