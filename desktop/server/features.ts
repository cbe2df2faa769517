import type { Translate } from '#shared/platforms/capabilities.ts';
import { createAppRules } from '../app/appRules.ts';
import { createUpdates } from '../app/updates/index.ts';
import { readConfig } from '../config.ts';
import { createCloudLink } from '../connectors/cloudLink/index.ts';
import { isStandIn } from '../connectors/serviceAddresses.ts';
import { createHub } from '../hub/index.ts';
import { createBugReports } from '../logs/bugReports.ts';
import { startUsage } from '../logs/usage.ts';
import { createAlertMedia } from '../media/index.ts';
import { createNotifications, tellLostSignIns, tellOfKeptFiles } from '../notices/index.ts';
import { createWake } from '../platforms/index.ts';
import { type AccountSignIns, createPendingSignIns } from '../signIns/index.ts';
import { createCallers } from './callers.ts';
import type { ServerDeps } from './deps.ts';
import { createSaveSettings } from './saveSettings.ts';
import { CHAT_ROAD } from './wiring/chatRoad.ts';
import { type Ground, wireFeatures } from './wiring/index.ts';

/** The app runs on without a part that can't be made. */
function unlessBroken<T>(warning: string, make: () => T): T | null {
  try {
    return make();
  } catch (error) {
    console.warn(warning, (error as Error).message);
    return null;
  }
}

/** Every feature is made here, from top to bottom, and handed the few things that it may use of the others. */
export function createFeatures({
  windows,
  windowKey,
  shell,
  switches,
  build,
  services,
  keeper,
  store,
  i18n,
  crashLogger,
  service,
}: ServerDeps) {
  const userDataDir = shell.paths.userData();
  const t: Translate = (text, values) => i18n.t(text, values, i18n.lang());

  const config = readConfig({ folder: shell.paths.resources(), relay: services.relay });

  const hub = createHub({
    shell,
    build,
    keeper,
    store,
    i18n,
    crashLogger,
    relayAddress: config.CHAT_RELAY_URL,
    road: CHAT_ROAD,
  });
  const { broadcast } = hub;
  const wake = createWake(shell);

  const notifications = createNotifications({
    keeper,
    broadcast,
    shell,
    choices: () => store.settings.notify,
  });
  tellOfKeptFiles(keeper, notifications, t);
  tellLostSignIns(store, notifications, t);

  const alertMedia = createAlertMedia({ userDataDir });

  const isLive = hub.live.isOn;
  const productionMode = () => store.settings.productionMode !== false;

  const bugReports = unlessBroken("[bugs] Report a bug isn't available:", () =>
    createBugReports({
      keeper,
      logFolder: crashLogger.dir,
      version: build.version(),
      service,
      shell,
      notifications,
      isLive,
      i18n,
    }),
  );

  const cloud = createCloudLink({
    saved: () => store.relay.cloud,
    save(signIn) {
      store.setRelayCloud(signIn);
      broadcast('accountSignIn', { signedIn: cloud.status().signedIn });
    },
    address: services.sendaro,
    version: build.version(),
    t,
  });

  const usage = startUsage({
    shell,
    store,
    crashLogger,
    service,
    account: cloud,
    mayReport: !switches.underTest || isStandIn('sendaro', services),
  });

  const appRules = createAppRules({
    service,
    version: build.version(),
    // Copies that run from source go uncounted.
    pc: () => (build.isPackaged() ? wired.youtube.usage.view().id : ''),
    isLive,
    knows: name => hub.platforms.get(name) !== null,
    onChange() {
      hub.connections.recheck();
      wired.account.channels.recheck();
      updates.publish();
    },
  });

  const updates = createUpdates({
    shell,
    broadcast,
    scripts: () => wired.relay.relay.scripts.versions(),
    cloudUrl: service.address,
    isLive,
    endsStream: hub.live.endsWithApp,
    rules: appRules.snapshot,
    t,
    pretended: switches.fakeUpdate,
  });

  hub.join('service rules', { pauses: name => Boolean(appRules.paused(name)) });
  hub.join('notifications', {
    on: { notice: notifications.add, noticeSettled: notifications.resolveByKey },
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

  const saveSettings = createSaveSettings({
    store,
    broadcastSettings: hub.broadcastSettings,
    followers: () => [...wired.parts].map(([area, part]) => ({ area, apply: () => part.settingsSaved?.() })),
  });

  const pending = createPendingSignIns();
  const callers = createCallers(windowKey);
  let signIns: AccountSignIns | null = null;
  const ground: Ground = {
    windows,
    shell,
    build,
    switches,
    services,
    service,
    keeper,
    store,
    saveSettings,
    crashLogger,
    config,
    callers,
    cloud,
    hub,
    wake,
    notifications,
    alertMedia,
    usage,
    pending,
    account: () => signIns,
    t,
    tp: i18n.tp,
    language: i18n.lang,
    viewerWords: {
      t: (text, values) => i18n.t(text, values, i18n.overlayLang()),
      tp: (count, one, other, values) => i18n.tp(count, one, other, values, i18n.overlayLang()),
      formatNumber: (value, options) => i18n.formatNumber(value, options, i18n.overlayLang()),
    },
    viewersLanguage: i18n.overlayLang,
    isLive,
    productionMode,
  };
  const wired = wireFeatures(ground);
  signIns = wired.account.signIns;
  const { parts, notes } = wired;
  for (const [name, part] of parts) hub.join(name, part);
  store.onSettingsChange(keys => {
    hub.outbound.limits.dropPast();
    // Nothing made up stays on stream.
    if (keys.includes('productionMode') && productionMode()) hub.clearTests();
  });

  return {
    callers,
    hub,
    productionMode,
    notifications,
    alertMedia,
    bugReports,
    usage,
    appRules,
    updates,
    cloud,
    saveSettings,
    isLive,
    parts,
    notes,
    cloudDestinations: () => wired.relay.cloudRelay.last().destinations ?? [],
  };
}
export type Features = ReturnType<typeof createFeatures>;
