import { isObject, isSwitch } from '#shared/settings/rules.ts';

/** What a page may save of a section whose list belongs to its engine; null when it sent none of it. */
export function readLook({ enabled, overlay }: { enabled?: unknown; overlay?: unknown }) {
  if (!isSwitch(enabled) && !isObject(overlay)) return null;
  return { ...(isSwitch(enabled) && { enabled }), ...(isObject(overlay) && { overlay }) };
}
