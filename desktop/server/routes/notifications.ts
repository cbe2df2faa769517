/*
 * Registers the HTTP routes through which pages read the notices, change the notice preferences,
 * fire a test popup and mark entries as read or dismissed. The handlers keep no state: notices
 * come from `notifications`, and choices are saved through `store.updateSettings`. Both preference
 * routes answer with the same view, built anew on each call, so a page that saves gets the
 * preferences as they stand afterwards and not an echo of what it sent.
 */
import { isKind, KIND_IDS, KINDS, type NotifyKind } from '#shared/notifyKinds.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isObject, isSwitch, toText } from '#shared/settings/rules.ts';
import type { Notifications } from '../../notices/index.ts';
import type { Shell } from '../../shell/index.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  notifications: Notifications;
  store: Pick<Store, 'updateSettings'>;
  shell: Pick<Shell, 'openExternal'>;
  /** Whether the service sends its stream alerts to this PC. */
  pushesNotices: () => boolean;
  t: Translate;
}

const SYSTEM_SETTINGS =
  process.platform === 'darwin'
    ? 'x-apple.systempreferences:com.apple.Notifications-Settings.extension'
    : 'ms-settings:notifications';

const kinds = Object.fromEntries(
  KIND_IDS.map(kind => [kind, { popupAble: KINDS[kind].popupAble, site: KINDS[kind].site }]),
) as Record<NotifyKind, { popupAble: boolean; site: boolean }>;

/**
 * Drops unknown kinds and values that are no switch. With nothing usable left it answers undefined
 * instead of `{}`, because the route that saves preferences leaves out undefined parts and would
 * otherwise count an empty object as a change.
 */
function sentKinds(sent: unknown) {
  const known = Object.entries(isObject(sent) ? sent : {}).filter(
    ([kind, on]) => isKind(kind) && isSwitch(on),
  );
  return known.length > 0 ? (Object.fromEntries(known) as Record<NotifyKind, boolean>) : undefined;
}

/** The bell and the streamer's choices. No route adds a notice, so no page can forge one. */
export function mountNotificationRoutes(
  route: Route,
  { notifications, store, shell, pushesNotices, t }: Deps,
) {
  const view = () =>
    ({
      ok: true,
      prefs: notifications.prefs(),
      kinds,
      sitePush: pushesNotices(),
      os: process.platform,
    }) as const;
  // Shared by the read and dismiss routes: a null row becomes a 404, and a found one goes back to
  // the page.
  const found = <Row>(notification: Row | null) =>
    notification ? ({ ok: true, notification } as const) : reply(404, { error: 'not found' });

  // `limit=20` lists up to 20, while a missing, zero or non-numeric limit falls back to 50.
  route('GET /api/notifications', ({ query }) => ({
    ok: true,
    unreadCount: notifications.unreadCount(),
    unreadByCategory: {
      analytics: notifications.unreadCount('analytics'),
      system: notifications.unreadCount('system'),
      alert: notifications.unreadCount('alert'),
    },
    notifications: notifications.list({
      limit: Number(query.limit) || 50,
      unreadOnly: query.unread === '1' || query.unread === 'true',
      includeDismissed: query.includeDismissed === '1',
    }),
  }));

  route('GET /api/notifications/prefs', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return view();
  });
  route('POST /api/notifications/prefs', ({ body }) => {
    const patch = {
      popups: isSwitch(body.popups) ? body.popups : undefined,
      sound: isSwitch(body.sound) ? body.sound : undefined,
      popup: sentKinds(body.popup),
      bell: sentKinds(body.bell),
    };
    // The test is against undefined and not for truth, so `{ sound: false }` still counts as a
    // change and saves `sound` alone, leaving the other choices out of the update.
    const sent = Object.entries(patch).filter(([, value]) => value !== undefined);
    if (sent.length === 0) return reply(400, { error: t('Nothing to change') });
    store.updateSettings({ notify: Object.fromEntries(sent) });
    return view();
  });

  route('POST /api/notifications/test', () => ({
    ok: true,
    shown: notifications.testPopup(
      t('This is how Sendaro tells you something'),
      t('If a platform drops or a sign-in runs out, it looks like this.'),
    ),
  }));
  route('POST /api/notifications/open-os-settings', async () => {
    await shell.openExternal(SYSTEM_SETTINGS);
    return { ok: true };
  });

  route('POST /api/notifications/:id/read', ({ params }) => found(notifications.markRead(params.id)));
  route('POST /api/notifications/:id/dismiss', ({ params }) => found(notifications.dismiss(params.id)));
  // A category in the body wins over one in the query; with neither, null goes on to
  // `markAllRead`.
  route('POST /api/notifications/mark-all-read', ({ body, query }) => ({
    ok: true,
    ...notifications.markAllRead(toText(body.category) || query.category || null),
  }));
  route('POST /api/notifications/clear', () => {
    notifications.clearAll();
    return { ok: true };
  });
}
