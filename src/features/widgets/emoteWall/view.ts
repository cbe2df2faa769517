/*
 * Ties the `emotewall` view name to its overlay, imported on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['emotewall'], load: () => import('./EmoteWallOverlay.tsx') } satisfies View;
