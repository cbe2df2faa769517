/*
 * Ties the view name `goals` to its overlay, loaded on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['goals'], load: () => import('./GoalsOverlay.tsx') } satisfies View;
