/*
 * Ties the name `alerts` to its overlay, imported only once `load` runs.
 */
import type { View } from '../../services/pageAddress.ts';

export default { names: ['alerts'], load: () => import('./AllAlertsOverlay.tsx') } satisfies View;
