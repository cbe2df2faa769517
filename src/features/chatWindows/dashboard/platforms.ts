import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformIds } from '#shared/platforms/list.ts';

export const PLATFORMS: readonly PlatformId[] = platformIds({ kind: 'streaming', order: 'chat' });

/** What can be left out of a chat: tips as well. */
export const FILTERED: readonly PlatformId[] = [...PLATFORMS, 'kofi'];
