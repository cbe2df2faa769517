/*
 * Names the wheel's view and imports its component only on load.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['wheel'], load: () => import('./WheelOverlay.tsx') } satisfies View;
