/** The editors, each tied to the settings of the window that it stands in. */
export { default as AlertBoxEditor } from './AlertBoxTab.tsx';
export { GiftAlertDock } from './gifts/GiftAlertDock.tsx';
export { default as SceneEditor } from './ScenesTab.tsx';
