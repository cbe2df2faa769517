export { AlertBoxSettingsPage } from './box/settings/AlertBoxSettingsPage.tsx';
export { GiftAlertDock } from './gifts/GiftAlertDock.tsx';
export { giftActionText, giftValueLine } from './gifts/words.ts';
