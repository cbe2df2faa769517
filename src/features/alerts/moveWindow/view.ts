/*
 * Ties the page name movewindow to its component, loaded on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default {
  names: ['movewindow'],
  viewOnly: true,
  load: () => import('./MoveWindow.tsx'),
} satisfies View;
