/*
 * Ties the page name giftalert to its overlay, loaded on demand.
 */
import type { View } from '../../../services/pageAddress.ts';

export default { names: ['giftalert'], load: () => import('../GiftAlertOverlay.tsx') } satisfies View;
