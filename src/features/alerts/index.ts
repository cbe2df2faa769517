export { AlertBoxSettingsPage } from './box/settings/AlertBoxSettingsPage.tsx';
export { giftActionText } from './gifts/actionWords.ts';
export type { GiftAlertSettings, GiftCard } from './gifts/cards.ts';
export { GiftAlertDock } from './gifts/GiftAlertDock.tsx';
export { GiftCardView } from './gifts/GiftCardView.tsx';
export { createGiftStack } from './gifts/stack.ts';
export { giftValueLine } from './gifts/worth.ts';
