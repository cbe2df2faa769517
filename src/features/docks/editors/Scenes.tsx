export { SceneEditor as default } from '../../alerts/index.ts';
