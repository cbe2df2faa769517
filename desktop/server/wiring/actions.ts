import { createActions } from '../../features/actions/index.ts';
import { mountActionRoutes } from '../routes-actions.ts';
import type { Ground, Wired } from './ground.ts';

/** The streamer's own automations, and all that they can do with the rest of the app. */
export function wireActions(ground: Ground) {
  const { store, notifications, hub, t } = ground;
  const { broadcast, postChat, audience, nowPlaying } = hub;
  const actions = createActions({
    store,
    broadcast,
    notifications,
    postChat,
    stream: audience.twitch,
    nowPlaying,
    steps: [],
    t,
  });
  hub.use({ actions, actionTriggers: { rebuild: actions.rebuildTimers } });

  const wired: Wired = {
    routes: ({ route, control }) => mountActionRoutes(route, control, { actions, t }),
    start: actions.rebuildTimers,
    settingsSaved: actions.rebuildTimers,
    stop: actions.stop,
  };
  return { ...wired, actions };
}
