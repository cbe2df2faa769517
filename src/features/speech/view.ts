/*
 * Ties the name `ttsaudio` to a page loaded on demand.
 */
import type { View } from '../../services/pageAddress.ts';

/**
 * The dynamic import keeps the page's code unloaded until `load` is called.
 */
export default { names: ['ttsaudio'], load: () => import('./sink/index.tsx') } satisfies View;
