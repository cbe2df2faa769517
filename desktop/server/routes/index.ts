/*
 * Wires the whole HTTP surface onto one Express app. The core groups are mounted first, each with
 * only the services it needs, then each feature part adds its own routes, and the app's files and
 * downloads come last. Express tries handlers in the order they were registered, so moving a mount
 * can change which one answers when paths overlap.
 */
import type { Express } from 'express';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { guard } from '../../lib/guard.ts';
import type { ServerDeps } from '../deps.ts';
import { mountDownloads } from '../downloads.ts';
import type { Features } from '../features.ts';
import { mountOwnFiles } from '../ownFiles.ts';
import { createRoute } from '../router.ts';
import { ACTION_BODIES } from './actions.ts';
import { ALERT_VIDEO_BODIES } from './alertbox.ts';
import { BACKUP_BODIES, mountBackupRoutes } from './backup.ts';
import { mountBugRoutes } from './bugs.ts';
import { CLOUD_BODIES } from './cloudPages.ts';
import { mountConfigRoutes } from './config.ts';
import { type DebugSources, mountDebugRoutes } from './debug.ts';
import { mountHubRoutes } from './hub.ts';
import { mountNotificationRoutes } from './notifications.ts';
import { mountSimulateRoutes } from './simulate.ts';
import { mountUpdateRoutes } from './updates.ts';
import { mountUsageRoutes } from './usage.ts';
import { mountWindowRoutes } from './windows.ts';

/** How the bodies of unusual routes are read, by their path. */
export const OWN_BODIES = { ...BACKUP_BODIES, ...ALERT_VIDEO_BODIES, ...ACTION_BODIES, ...CLOUD_BODIES };

/** Every route of the app, and what each may use. Answers what stops the work that routes have started. */
export function mountRoutes(app: Express, features: Features, deps: ServerDeps) {
  const { hub, productionMode, alertMedia, notifications, bugReports, usage, updates, parts, notes } =
    features;
  const { saveSettings, cloud } = features;
  const { shell, build, windows, store, i18n, crashLogger, crashToOwner, service } = deps;
  const { broadcast, broadcastSettings, broadcastEdits, buildId } = hub;
  const route = createRoute(app);
  // Made on the same app with anyMethod set. The simulate routes and the parts get both registrars
  // and choose between them route by route.
  const control = createRoute(app, { anyMethod: true });
  // The language is looked up at each call, so a change of language needs no new mounting.
  const t: Translate = (text, values) => i18n.t(text, values, i18n.lang());
  // Merges what the parts expose for debugging into one object. A part without inside adds
  // nothing, and if two parts used the same key, the later one would win.
  const inside: DebugSources = Object.assign({}, ...[...parts.values()].map(part => part.inside));

  mountHubRoutes(route, { hub });
  mountConfigRoutes(route, {
    store,
    broadcast,
    broadcastEdits,
    saveSettings,
    buildId,
    appInfo: build.appInfo,
    // A function rather than a value, so each call reads the languages of that moment.
    languages: () => ({ app: i18n.lang(), overlay: i18n.overlayLang() }),
    signIn: hub.signIn,
  });
  mountBackupRoutes(route, {
    store,
    broadcastSettings,
    version: build.version(),
    t,
    alertMedia,
    viewerNotes: () => notes,
    isOnAir: features.isLive,
    // Runs once a backup is restored: the parts hear of the new settings first, each in a guard
    // call under its own area name, and connections are applied after that. An empty connections
    // object skips that last step.
    afterRestore({ connections }) {
      for (const [area, part] of parts) guard(area, 'apply', () => part.settingsSaved?.());
      if (Object.keys(connections).length > 0) return hub.connections.apply(connections);
    },
  });
  mountNotificationRoutes(route, {
    notifications,
    store,
    shell,
    pushesNotices: cloud.pcLink.pushesNotices,
    t,
  });
  // Bug reports are optional; without them these paths aren't registered at all.
  if (bugReports) mountBugRoutes(route, { bugReports });
  mountUsageRoutes(route, { usage });
  mountDebugRoutes(route, {
    app,
    packaged: build.isPackaged(),
    store,
    hub,
    crashLogger,
    tellOwner: crashToOwner,
    sources: inside,
  });
  // The only mount whose result is kept: it is the function that mountRoutes returns to its
  // caller.
  const stopTests = mountSimulateRoutes(route, control, { hub, productionMode, tiktok: inside.tiktok });
  mountWindowRoutes(route, {
    windows,
    // Read through a function, so the window routes don't hold on to the settings object that
    // existed at mount time.
    settings: () => store.settings,
    packaged: build.isPackaged(),
    t,
  });
  mountUpdateRoutes(route, { updates });
  for (const part of parts.values()) part.routes?.({ route, control, app });
  mountOwnFiles(app, { pictures: () => store.pictures, storedFile: store.storedFile });
  mountDownloads(app, { website: service.address, t });

  return stopTests;
}
