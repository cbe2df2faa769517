/*
 * Gives the carousel's view two spellings, and loads it on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default {
  names: ['carrousel', 'carousel'],
  load: () => import('./CarrouselOverlay.tsx'),
} satisfies View;
