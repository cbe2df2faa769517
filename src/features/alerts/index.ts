export { AlertBoxSettingsPage } from './box/settings/AlertBoxSettingsPage.tsx';
export { giftActionText } from './gifts/actionWords.ts';
export { GiftAlertDock } from './gifts/GiftAlertDock.tsx';
export { giftValueLine } from './gifts/worth.ts';
