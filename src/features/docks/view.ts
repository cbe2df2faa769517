/*
 * Describes the 'docks' view, whose window is imported when load is called.
 */
import type { View } from '../../services/pageAddress.ts';

export default { names: ['docks'], viewOnly: true, load: () => import('./DocksWindow.tsx') } satisfies View;
