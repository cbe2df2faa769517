/*
 * Ties two view names to the poll overlay, loaded on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['poll', 'polls'], load: () => import('./PollOverlay.tsx') } satisfies View;
