/*
 * Ties the name `customscenes` to its overlay, imported only once `load` runs.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['customscenes'], load: () => import('../CustomScenesOverlay.tsx') } satisfies View;
