import { namedViewer } from '#shared/channelName.ts';
import type { Platforms } from './index.ts';

/** What the streamer is called on a platform, or else on another one; empty where nobody knows. */
export const createOwnName =
  ({ adapter, ids }: Pick<Platforms, 'adapter' | 'ids'>) =>
  (platform: string): string =>
    [platform, ...ids({ kind: 'streaming' })]
      .map(id => namedViewer(adapter(id)?.account?.().name))
      .find(Boolean) ?? '';
