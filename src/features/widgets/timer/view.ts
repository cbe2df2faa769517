/*
 * Ties two address names to the overlay, imported on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['timer', 'timers'], load: () => import('./TimerOverlay.tsx') } satisfies View;
