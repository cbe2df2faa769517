/** The cards for gifts, subs and tips, for overlays that show them in a place of their own. */

export type { GiftAlertSettings, GiftCard } from './cards.ts';
export { GiftCardView } from './GiftCardView.tsx';
export { createGiftStack } from './stack.ts';
