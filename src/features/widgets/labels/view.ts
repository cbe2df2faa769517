/*
 * Ties two view names to the overlay, imported on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['labels', 'label'], load: () => import('./LabelsOverlay.tsx') } satisfies View;
