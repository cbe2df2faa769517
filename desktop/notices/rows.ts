/*
 * Turns saved notices into complete entries, whatever fields they were saved with. readRow turns
 * away what is no object, fills in defaults for missing fields and asks kindOf for the kind.
 * kindOf takes a known saved kind as it is, and otherwise tries the signs in order against key,
 * type and category.
 */
import type { NoticeCategory, NoticeLink, NotificationEntry } from '#shared/contract/notifications.ts';
import { isKind, type NotifyKind } from '#shared/notifyKinds.ts';
import { isObject } from '#shared/settings/rules.ts';

type Signs = { key: string; type: string; category: string };

/** Rows saved before kinds existed tell theirs by the key they were raised with. */
const SIGNS: readonly (readonly [NotifyKind, (row: Signs) => boolean])[] = [
  ['signedout', ({ key, type }) => /^auth_fail:|^youtube_own_project$/.test(key) || type === 'auth_failure'],
  ['actionFailed', ({ key }) => key.startsWith('action_fail:')],
  ['bugFixed', ({ key }) => key.startsWith('bug_fixed:')],
  ['bugQuestion', ({ key }) => key.startsWith('bug_question:')],
  ['overlayTooBig', ({ key }) => key === 'overlay:too-big'],
  ['youtubeLive', ({ key }) => key.startsWith('relay:youtube')],
  [
    'unstable',
    ({ key, type }) => /^unstable:|^tiktok_page_stalled$/.test(key) || type === 'platform_unstable',
  ],
  ['stats', ({ key, category }) => category === 'analytics' || /^session(-ai|-final|-ai-failed)?:/.test(key)],
];

/**
 * The first sign that fits wins, so the order of the table counts: a row with the key
 * "action_fail:x" and the category "analytics" is actionFailed, not stats. Null when no sign fits.
 */
export function kindOf(row: {
  kind?: unknown;
  type?: unknown;
  category?: unknown;
  _dedupKey?: unknown;
}): NotifyKind | null {
  if (isKind(row.kind)) return row.kind;
  // Missing fields become empty text, so that each test can call startsWith without checking
  // first.
  const signs = {
    key: String(row._dedupKey ?? ''),
    type: String(row.type ?? ''),
    category: String(row.category ?? ''),
  };
  return SIGNS.find(([, fits]) => fits(signs))?.[0] ?? null;
}

/**
 * Whatever isn't a positive number becomes 0, which the || in readRow then passes over: without
 * lastAt, a createdAt of 5000 serves for both, and a missing repeatCount counts as 1.
 */
const time = (value: unknown) => (typeof value === 'number' && value > 0 ? value : 0);

/** One row of the file, or null when it is none. */
export function readRow(raw: unknown): NotificationEntry | null {
  if (!isObject(raw)) return null;
  return {
    id: time(raw.id),
    type: String(raw.type ?? 'info'),
    category: String(raw.category ?? 'system') as NoticeCategory,
    kind: kindOf(raw),
    title: String(raw.title ?? ''),
    body: String(raw.body ?? ''),
    link: isObject(raw.link) ? (raw.link as NoticeLink) : null,
    createdAt: time(raw.createdAt),
    lastAt: time(raw.lastAt) || time(raw.createdAt),
    readAt: time(raw.readAt),
    dismissedAt: time(raw.dismissedAt),
    repeatCount: time(raw.repeatCount) || 1,
    ...(raw._solved === true && { _solved: true }),
    _dedupKey: typeof raw._dedupKey === 'string' && raw._dedupKey ? raw._dedupKey : null,
  };
}
