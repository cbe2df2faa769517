import { FEEDS, type Feed } from '#shared/relay/destinations.ts';
import { createThread } from '../../lib/thread/index.ts';

/**
 * Stands between the media server and the FFmpegs that send its streams on, and holds what a slow line can't take yet.
 * The media server leaves out pictures instead, and forgets all that it holds once the stream ends. In a thread of its
 * own: viewers must not wait while the app is busy.
 */
export function createReadAhead(from: number) {
  const thread = createThread<typeof import('./readAhead.thread.ts')>(
    new URL('./readAhead.thread.ts', import.meta.url),
  );
  let ports: Partial<Record<Feed, number>> = {};

  return {
    async open() {
      if (ports.main) return;
      const [main, vertical] = await Promise.all(FEEDS.map(() => thread.run('open', from)));
      const opened = { main, vertical };
      ports = opened;
      thread.run('stay').catch(() => {
        if (ports === opened) ports = {};
      });
    },
    /** Undefined where it can't be had: the media server is there, too. */
    port: (feed: Feed) => ports[feed],
    /** The stream is over: its readers get what has come in until now, and nothing that follows. */
    cut(feed: Feed) {
      const port = ports[feed];
      if (port) thread.run('cut', port).catch(() => {});
    },
    async close() {
      ports = {};
      await thread.stop();
    },
  };
}
