import { createAppRules } from '../app/appRules.ts';
import { createHub } from '../hub/index.ts';
import { normalizeDays, prune, scan } from '../logs/logRetention.ts';
import { createAlertMedia } from '../media/index.ts';
import { createNotifications } from '../notices/notifications.ts';
import type { ServerDeps } from './index.ts';

/** Every feature is made here, from top to bottom, and handed the few things that it may use of the others. */
export function createFeatures({ shell, build, store, i18n, crashLogger, service }: ServerDeps) {
  const userDataDir = shell.paths.userData();

  const hub = createHub({
    shell,
    build,
    store,
    i18n,
    crashLogger,
    logRetention: { normalizeDays, scan, prune },
  });
  const { broadcast } = hub;

  const notifications = createNotifications({
    userDataDir,
    broadcast,
    shell,
    saved: () => store.settings.notify,
  });

  const alertMedia = createAlertMedia({ userDataDir });

  const appRules = createAppRules({
    service,
    version: build.version(),
    pc: () => '',
    isLive: () => hub.liveState().session.active,
    knows: name => hub.platforms.get(name) !== null,
    onChange() {
      for (const { id } of hub.platforms.list({ kind: 'streaming' })) hub.connections.applyPlatform(id);
    },
  });

  hub.use({
    notifications,
    appRules,
    hello: {
      notifications: () => notifications.list(),
      notificationsUnread: () => ({
        total: notifications.unreadCount(),
        analytics: notifications.unreadCount('analytics'),
        system: notifications.unreadCount('system'),
        alert: notifications.unreadCount('alert'),
      }),
    },
  });

  return { hub, notifications, alertMedia, appRules };
}
export type Features = ReturnType<typeof createFeatures>;
