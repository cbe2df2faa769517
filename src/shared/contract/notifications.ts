import type { NotifyKind, NotifySettings } from '../notifyKinds.ts';

export type NoticeCategory = 'system' | 'alert' | 'analytics';

/** Where a click on a notice leads; the pages read it. */
export type NoticeLink =
  { tab: string; subtab?: string; sessionId?: string | number; actionId?: string } | { connections: string };

/** One row of the bell. */
export interface NotificationEntry {
  id: number;
  /** Picks the icon and the style. */
  type: string;
  category: NoticeCategory;
  kind: NotifyKind | null;
  /** Both already in the streamer's language. */
  title: string;
  body: string;
  link: NoticeLink | null;
  /** When made, or last raised again. */
  createdAt: number;
  /** When it last happened, also while repeats stay silent. */
  lastAt: number;
  /** 0 while unread. */
  readAt: number;
  /** 0 while active. */
  dismissedAt: number;
  repeatCount: number;
  /** The problem ended, and not by a click of the streamer's. */
  _solved?: boolean;
  _dedupKey: string | null;
}

export type UnreadByCategory = Record<NoticeCategory, number>;

/** The streamer's choices and what can be chosen. */
export interface NoticesView {
  ok: true;
  prefs: NotifySettings;
  kinds: Record<NotifyKind, { popupAble: boolean; site: boolean }>;
  /** The service sends its stream alerts to this PC, so their switches mean something. */
  sitePush: boolean;
  /** "darwin" or "win32": words the button to the system's own settings. */
  os: string;
}

interface OneRow {
  ok: true;
  notification: NotificationEntry;
}

export interface NotificationRoutes {
  'GET /api/notifications': {
    query: { limit?: string; unread?: string; includeDismissed?: string };
    answer: {
      ok: true;
      unreadCount: number;
      unreadByCategory: UnreadByCategory;
      notifications: NotificationEntry[];
    };
  };
  'GET /api/notifications/prefs': { answer: NoticesView };
  'POST /api/notifications/prefs': {
    body: {
      popups?: boolean;
      sound?: boolean;
      popup?: Partial<Record<NotifyKind, boolean>>;
      bell?: Partial<Record<NotifyKind, boolean>>;
    };
    answer: NoticesView;
  };
  /** `shown` is false only when the system refused the pop-up. */
  'POST /api/notifications/test': { answer: { ok: true; shown: boolean } };
  'POST /api/notifications/open-os-settings': { answer: { ok: true } };
  'POST /api/notifications/:id/read': { answer: OneRow };
  'POST /api/notifications/:id/dismiss': { answer: OneRow };
  'POST /api/notifications/mark-all-read': {
    body: { category?: NoticeCategory };
    query: { category?: string };
    answer: { ok: true; touched: number };
  };
  'POST /api/notifications/clear': { answer: { ok: true } };
}

export interface NotificationFrames {
  /** A new row, or one raised again. */
  notification: { notification: NotificationEntry };
  /** A row was read, dismissed or resolved. */
  'notification:update': { notification: NotificationEntry };
  'notification:bulk': { action: 'read'; category: NoticeCategory | null } | { action: 'clear' };
}
