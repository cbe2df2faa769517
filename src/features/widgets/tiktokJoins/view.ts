/*
 * Ties the view name "tiktokjoins" to its overlay, loaded on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['tiktokjoins'], load: () => import('./TiktokJoinsOverlay.tsx') } satisfies View;
