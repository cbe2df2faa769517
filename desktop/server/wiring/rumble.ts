/*
 * Links Rumble to the hub: the adapter registered with the hub's platforms passes its stats on as
 * the live state of 'rumble', with viewers renamed to viewerCount, and the routes use the same
 * connection, which stop disconnects.
 */
import { createRumbleAdapter } from '../../adapters/rumble.ts';
import { createRumble, createRumbleHeard } from '../../connectors/rumble/index.ts';
import { mountRumbleRoutes } from '../routes/rumble.ts';
import type { Ground, Wired } from './ground.ts';

export function wireRumble(ground: Ground): Wired {
  const { keeper, services, store, hub, t } = ground;
  const rumble = createRumble({ addresses: services, heard: createRumbleHeard(keeper), t });
  hub.platforms.register(
    createRumbleAdapter({
      store,
      rumble,
      onStats: ({ live, viewers, title }) =>
        hub.live.setStream('rumble', { live, viewerCount: viewers, title }),
    }),
  );

  return {
    routes: ({ route, control }) => mountRumbleRoutes(route, control, { ...ground, rumble }),
    stop: rumble.disconnect,
  };
}
