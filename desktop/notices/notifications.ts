import type { Broadcast } from '#shared/contract/index.ts';
import type { NoticeCategory, NoticeLink, NotificationEntry } from '#shared/contract/notifications.ts';
import { isKind, type NotifyKind, resolve } from '#shared/notifyKinds.ts';
import type { Keeper } from '../lib/keeper.ts';
import type { Shell } from '../shell/index.ts';
import { createPopupMemory } from './popupMemory.ts';
import { kindOf, readRow } from './rows.ts';

const MAX_NOTIFICATIONS = 100;

interface Deps {
  keeper: Keeper;
  broadcast: Broadcast;
  shell: Pick<Shell, 'notify' | 'windows'>;
  /** The saved `notify` section, read at every notice. */
  choices: () => unknown;
}

/** What a raiser hands to `add`. Titles and bodies are already in the streamer's language. */
export interface NoticeRequest {
  kind?: NotifyKind;
  title?: string;
  body?: string;
  /** Picks the icon; "info" without one. */
  type?: string;
  category?: NoticeCategory;
  link?: NoticeLink | null;
  /** Names the problem: repeats of one key share one row, and `resolveByKey` ends it. */
  dedupKey?: string;
  /** How long a repeat of the same key stays silent. */
  cooldownMs?: number;
  /** False: nothing urgent, never a pop-up. */
  popup?: boolean;
  /** Only without a kind: asks for a pop-up. */
  desktopNotify?: boolean;
}

/** How every notice begins that asks for a new sign-in. */
export const SIGN_IN_NOTICE = { kind: 'signedout', type: 'auth_failure', category: 'alert' } as const;

/** The bell: what the app has to tell the streamer, kept across runs and shown on every page. */
export function createNotifications({ keeper, broadcast, shell, choices }: Deps) {
  const saved = keeper.file({
    name: 'notifications.json',
    area: 'notifications',
    holds: 'object',
    content: () => ({ nextId, notifications: rows, toasts: popups }),
  });
  const file = (saved.load() ?? {}) as Record<string, unknown>;
  /** In the order in which they were made. */
  let rows = (Array.isArray(file.notifications) ? file.notifications : [])
    .map(readRow)
    .filter(row => row !== null);
  let nextId = Math.max(Number(file.nextId) || 1, ...rows.map(row => row.id + 1));
  const popups = createPopupMemory(file.toasts);
  console.log(`[notifications] initialized (${rows.length} on file)`);

  const prefs = () => resolve(choices());

  function bringUp() {
    const window = shell.windows().find(one => one.isVisible() || one.isMinimized());
    if (!window) return;
    if (window.isMinimized()) window.restore();
    window.show();
    window.focus();
  }

  function showPopup(title: string, body: string, silent: boolean): boolean {
    try {
      return shell.notify({ title: title || 'Notification', body, silent, onClick: bringUp });
    } catch (error) {
      console.warn('[notifications] desktop notify failed:', (error as Error).message);
      return false;
    }
  }

  function routeOf(request: NoticeRequest) {
    const { popups, sound, popup, bell } = prefs();
    const kind = isKind(request.kind) ? request.kind : null;
    if (request.kind && !kind) console.warn(`[notifications] unknown kind "${request.kind}"`);
    const wanted = kind ? request.popup !== false && popup[kind] : request.desktopNotify === true;
    return { bell: kind ? bell[kind] : true, popup: popups && wanted, silent: !sound };
  }

  /** The same problem once more. */
  function bringBack(row: NotificationEntry, { title, body, link }: NoticeRequest) {
    const now = Date.now();
    Object.assign(row, { createdAt: now, lastAt: now, readAt: 0, dismissedAt: 0, _solved: false });
    row.repeatCount++;
    if (title !== undefined) row.title = String(title);
    if (body !== undefined) row.body = String(body);
    if (link) row.link = link;
    return row;
  }

  function add(request: NoticeRequest): NotificationEntry | null {
    const now = Date.now();
    const route = routeOf(request);
    const key = request.dedupKey || null;
    const title = String(request.title ?? '');
    const body = String(request.body ?? '');

    /** A yes counts as shown. */
    const mayPopUp = () => route.popup && (!key || popups.claimPopup(key));
    const announce = (row: NotificationEntry) => {
      const popsUp = mayPopUp();
      saved.edited();
      broadcast('notification', { notification: row });
      if (popsUp) showPopup(row.title, row.body, route.silent);
      return row;
    };

    if (!route.bell) {
      if (mayPopUp()) {
        saved.edited();
        showPopup(title, body, route.silent);
      }
      return null;
    }

    const same = key ? rows.filter(row => row._dedupKey === key) : [];
    // Dismissed rows count too: dismissing a notice must not bring it straight back. One that was solved may return.
    const newest = same.reduce<NotificationEntry | null>(
      (best, row) => (best && best.createdAt >= row.createdAt ? best : row),
      null,
    );
    const age = newest ? now - newest.createdAt : 0;
    // A clock that was put back must not silence a problem until it has caught up.
    const isRecent = newest !== null && age >= 0 && age < (Number(request.cooldownMs) || 0);
    if (newest && isRecent && newest._solved) return announce(bringBack(newest, request));
    if (newest && isRecent) {
      newest.repeatCount++;
      newest.lastAt = now;
      if (request.body !== undefined) newest.body = body;
      saved.changed();
      return newest;
    }

    const active = same.find(row => !row.dismissedAt);
    if (active) return announce(bringBack(active, request));

    const row: NotificationEntry = {
      id: nextId++,
      type: request.type || 'info',
      category: request.category || 'system',
      kind: kindOf({ ...request, _dedupKey: key }),
      title,
      body,
      link: request.link ?? null,
      createdAt: now,
      lastAt: now,
      readAt: 0,
      dismissedAt: 0,
      repeatCount: 1,
      _dedupKey: key,
    };
    rows = [...rows, row].slice(-MAX_NOTIFICATIONS);
    return announce(row);
  }

  const byId = (id: number | string) => rows.find(row => row.id === Number(id)) ?? null;
  const isUnread = (row: NotificationEntry) => !row.readAt && !row.dismissedAt;
  const unread = (category?: string | null) =>
    rows.filter(row => isUnread(row) && (!category || row.category === category));

  function update(row: NotificationEntry, changes: Partial<NotificationEntry>) {
    Object.assign(row, changes);
    saved.edited();
    broadcast('notification:update', { notification: row });
    return row;
  }

  function dismissRow(row: NotificationEntry) {
    const now = Date.now();
    return update(row, { dismissedAt: now, readAt: row.readAt || now });
  }

  return {
    add,

    /** The problem is over: its row goes, and it may pop up again sooner. */
    resolveByKey(key: string): NotificationEntry | null {
      if (!key) return null;
      const unsolved = rows.filter(row => row._dedupKey === key && !row._solved);
      const isNews = popups.resolve(key) || unsolved.length > 0;
      // Those that were closed before, too: the same trouble a moment later is a new one.
      for (const row of unsolved) row._solved = true;
      const open = rows.find(row => row._dedupKey === key && !row.dismissedAt);
      if (open) return dismissRow(open);
      if (isNews) saved.edited();
      return null;
    },

    /** Newest first. */
    list({ limit = 50, unreadOnly = false, includeDismissed = false } = {}) {
      return rows
        .filter(row => (includeDismissed || !row.dismissedAt) && (!unreadOnly || !row.readAt))
        .sort((a, b) => b.createdAt - a.createdAt)
        .slice(0, Math.min(500, Math.max(1, limit)));
    },
    unreadCount: (category?: NoticeCategory) => unread(category).length,

    markRead(id: number | string) {
      const row = byId(id);
      return row && !row.readAt ? update(row, { readAt: Date.now() }) : row;
    },
    dismiss(id: number | string) {
      const row = byId(id);
      return row && !row.dismissedAt ? dismissRow(row) : row;
    },
    markAllRead(category: string | null = null) {
      const marked = unread(category);
      for (const row of marked) row.readAt = Date.now();
      if (marked[0]) {
        saved.edited();
        broadcast('notification:bulk', { action: 'read', category: category ? marked[0].category : null });
      }
      return { touched: marked.length };
    },
    clearAll() {
      rows = [];
      saved.edited();
      broadcast('notification:bulk', { action: 'clear' });
    },

    /** The streamer's choices, filled in. */
    prefs,
    /** Shows whatever the switches say. False when the system refused it. */
    testPopup: (title: string, body: string) => showPopup(title, body, !prefs().sound),
  };
}
export type Notifications = ReturnType<typeof createNotifications>;
