import type { ShownMessage } from '#shared/contract/hub.ts';

/** Copies of one line come within minutes. */
const MOST_LINES = 500;

/** Tells whether this page has seen a record of the same own line before, which comes back from each of its chats. */
export function createOwnLines() {
  const seen = new Set<string>();

  return function isCopy({ echoGroup }: ShownMessage) {
    if (!echoGroup) return false;
    if (seen.has(echoGroup)) return true;
    seen.add(echoGroup);
    if (seen.size > MOST_LINES) seen.delete(seen.values().next().value!);
    return false;
  };
}
