import { OVERLAY_KEYS } from '#shared/overlayKeys.ts';
import { membersOf } from '#shared/settings/rules.ts';
import { backup } from '../../../../store/index.ts';
import { type StaysHere, staysHere, withoutOwn } from '../../staysHere.ts';
import { HIDDEN_SECTIONS } from '../../website/whatWebsiteMay.ts';
import { forWeb as actionsForWeb } from '../actions.ts';
import { forWeb, isLive } from '../goalsTimers.ts';

export type OverlayKey = (typeof OVERLAY_KEYS)[number];
export const SHARED_KEYS: readonly OverlayKey[] = OVERLAY_KEYS.filter(key => !HIDDEN_SECTIONS.has(key));
export const isShared = (key: string): key is OverlayKey => SHARED_KEYS.some(shared => shared === key);

const NEVER = new Set([
  // Chosen in chat, and written by this PC itself: two PCs would send them back and forth for good.
  'userVoices',
  ...['__proto__', 'constructor', 'prototype'],
]);
const stays: StaysHere = (name, parent) => NEVER.has(name) || staysHere(name, parent);

/** A setting as the account keeps it: without keys, hosts and files, and without where goals and timers stand. */
export function shape(key: OverlayKey, value: unknown): unknown {
  const shown = key === 'actions' ? actionsForWeb(value) : isLive(key) ? forWeb(key, value) : value;
  return withoutOwn(backup.stripSecrets(shown, key), stays, key);
}

/** What the account holds, as this version would have sent it: an older one may have left more there. */
export function shapeAll(values: unknown): ReadonlyMap<OverlayKey, unknown> {
  const held = membersOf(values);
  return new Map(
    SHARED_KEYS.filter(key => Object.hasOwn(held, key)).map(key => [key, shape(key, held[key])]),
  );
}

/** The account's value with all of this PC's own back in its place. */
export const withOwn = (key: OverlayKey, value: unknown, here: unknown) =>
  backup.keepCurrentSecrets(value, here, stays, key);
