/*
 * Turns loose input into small, bounded usage events. normalize is the gate: it checks the kind,
 * scrubs and shortens each text, and puts defaults where the time or place is unusable. errorEvent
 * gives a crash record the same loose shape, but without a time and unscrubbed, so its result is
 * raw until normalize has handled it.
 */
import { cut, isObject } from '#shared/settings/rules.ts';
import { scrub } from './privacy.ts';

/** Every kind of event, and whether it may leave before the first sign-in to the account. */
const KINDS = {
  open: true,
  view: true,
  click: true,
  setup: true,
  feature: true,
  error: false,
  setting: false,
  obs: false,
};
type UsageKind = keyof typeof KINDS;
/**
 * Derived from KINDS, so a new kind needs its flag in one place.
 */
export const INSTALL_KINDS = new Set(
  Object.entries(KINDS)
    .filter(([, early]) => early)
    .map(([kind]) => kind),
);

const LIMITS = { path: 80, label: 120, detail: 300 };

const DAY_MS = 86_400_000;

/** What was done, never what was said or typed. */
export interface UsageEvent {
  at: number;
  kind: UsageKind;
  /** Where: "main" is the main process. */
  path: string;
  label: string;
  detail?: string;
  /**
   * Left out when the given value is negative or not finite; capped at 30 days.
   */
  ms?: number;
}

const isDuration = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

function clip(value: unknown, max: number) {
  const line = String(value ?? '')
    .replace(/\s+/g, ' ')
    .trim();
  // One character is kept free for the ellipsis: with a limit of 120, a label of 130 becomes 119
  // and "…".
  return line.length > max ? `${cut(line, max - 1)}…` : line;
}

/** The event as it may leave this PC, or null when it says nothing. */
export function normalize(event: unknown, now = Date.now()): UsageEvent | null {
  // hasOwn keeps inherited names such as "constructor" from passing as a kind.
  if (!isObject(event) || typeof event.kind !== 'string' || !Object.hasOwn(KINDS, event.kind)) return null;
  // Scrubbed before it is cut, because a pattern can miss a secret that has lost its end.
  const label = clip(scrub(event.label), LIMITS.label);
  if (!label) return null;
  const detail = clip(scrub(event.detail), LIMITS.detail);
  // An unreadable time becomes NaN and fails "at > 0", so the event gets the present time, as does
  // one seven days or more away in either direction.
  const at = Number(event.at);
  return {
    at: at > 0 && Math.abs(now - at) < 7 * DAY_MS ? Math.round(at) : now,
    kind: event.kind as UsageKind,
    path: clip(scrub(event.path), LIMITS.path) || 'main',
    label,
    ...(detail && { detail }),
    ...(isDuration(event.ms) && { ms: Math.min(Math.round(event.ms), 30 * DAY_MS) }),
  };
}

const ERROR_TITLES = new Map([
  ['uncaughtException', 'App error'],
  ['unhandledRejection', 'Unfinished task failed'],
  ['renderProcessGone', 'A window crashed'],
  ['childProcessGone', 'A helper program stopped'],
  ['reactErrorBoundary', 'Page error'],
  ['windowError', 'Page script error'],
  ['rendererError', 'Page error'],
]);

function whereOf(kind: string, url: unknown) {
  // Without an address the kind has to tell: "rendererError" gives "app", "tokenDecryptFailed"
  // gives "main".
  if (!url) return kind === 'reactErrorBoundary' || /window|renderer/i.test(kind) ? 'app' : 'main';
  const query = URL.canParse(String(url)) ? new URL(String(url)).searchParams : null;
  const overlay = query?.get('view') || query?.get('obs');
  return overlay ? `overlay:${overlay}` : 'app';
}

function whatHappened({ kind, message, reason, exitCode, type, name }: Record<string, unknown>) {
  const facts = (...all: unknown[]) => all.filter(fact => fact || fact === 0).join(', ');
  // Zero is a real exit code, so it must not be dropped as empty: "oom" with code 0 reads "oom,
  // exit 0".
  if (kind === 'renderProcessGone') return facts(reason, (exitCode ?? null) !== null && `exit ${exitCode}`);
  if (kind === 'childProcessGone') return facts(type, name, reason);
  return String(message ?? '').split('\n', 1)[0];
}

/** A crash record as an event: its title and first line, never its stack. */
export function errorEvent(crash: unknown) {
  if (!isObject(crash)) return null;
  const kind = String(crash.kind || 'error');
  return {
    kind: 'error',
    path: whereOf(kind, crash.url),
    label: ERROR_TITLES.get(kind) ?? clip(kind, 60),
    detail: whatHappened({ ...crash, kind }),
  };
}
