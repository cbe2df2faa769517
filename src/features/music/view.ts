/*
 * Ties the name nowplaying to a module imported only when load runs.
 */
import type { View } from '../../services/pageAddress.ts';

export default { names: ['nowplaying'], load: () => import('./NowPlaying.tsx') } satisfies View;
