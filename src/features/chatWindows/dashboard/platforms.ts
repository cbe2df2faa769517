import type { PlatformId } from '#shared/platforms/ids.ts';
import { queryPlatforms } from '#shared/platforms/list.ts';

export const PLATFORMS: readonly PlatformId[] = queryPlatforms({
  kind: 'streaming',
  feature: 'events',
  order: 'chat',
}).map(({ id }) => id);

/** What can be left out of a chat: tips as well. */
export const FILTERED: readonly PlatformId[] = [...PLATFORMS, 'kofi'];
