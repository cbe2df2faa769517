/*
 * Ties the name alertbox to its overlay component, which is imported only once load is called.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['alertbox'], load: () => import('../AlertBoxOverlay.tsx') } satisfies View;
