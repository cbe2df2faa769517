import type { ViewerStats } from '#shared/contract/viewerMetrics.ts';

/** Written in the time of a few chat lines. */
const BLOCK_VIEWERS = 200;

/**
 * The first one left out whoever is named like a test, and when people first wrote. The second one didn't know when they
 * last did, nor what their Super Chats were worth.
 */
export const SNAPSHOT_VERSION = 3;
/** What the second one knows as its own: it takes all others for the first, and counts people again or not at all. */
const READ_AS = 2;

/** All viewers as they are at this moment, however long writing them takes: whoever changes one says so first. */
export function takeSnapshot(
  viewers: ReadonlyMap<string, ViewerStats>,
  about: { flushedAt: number; channel: string },
) {
  const keys = [...viewers.keys()];
  /** As they were, before they changed. */
  const kept = new Map<string, string>();
  const write = (key: string) => JSON.stringify(viewers.get(key));

  return {
    beforeChange(key: string) {
      if (!kept.has(key) && viewers.has(key)) kept.set(key, write(key));
    },
    *blocks(): Generator<Uint8Array> {
      const encode = (text: string) => Buffer.from(text);
      const start = JSON.stringify({
        version: READ_AS,
        content: SNAPSHOT_VERSION,
        ...about,
        userCount: keys.length,
      });
      yield encode(`${start.slice(0, -1)},"users":{`);
      for (let from = 0; from < keys.length; from += BLOCK_VIEWERS) {
        const block = keys.slice(from, from + BLOCK_VIEWERS);
        const members = block.map(key => `${JSON.stringify(key)}:${kept.get(key) ?? write(key)}`);
        yield encode((from ? ',' : '') + members.join(','));
      }
      yield encode('}}');
    },
  };
}
export type Snapshot = ReturnType<typeof takeSnapshot>;
