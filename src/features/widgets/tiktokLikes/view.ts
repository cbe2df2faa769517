/*
 * Ties the view name "tiktoklikes" to its overlay, loaded on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['tiktoklikes'], load: () => import('./TiktokLikesOverlay.tsx') } satisfies View;
