import { platformIds } from '#shared/platforms/list.ts';

/** Every chat that the app reads. */
export const GIVEAWAY_PLATFORMS = platformIds({ kind: 'streaming', can: 'canReadChat', order: 'chat' });
