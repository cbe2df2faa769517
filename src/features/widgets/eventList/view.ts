/*
 * Answers to `eventlist` and `events`, importing the overlay on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default {
  names: ['eventlist', 'events'],
  load: () => import('./EventListOverlay.tsx'),
} satisfies View;
