import type { CustomScene, SceneElement } from '#shared/settings/customScenes.ts';
import { editedLook } from '../../../../components/look/index.ts';

/** Tied to the selected scene, and to the selected layer. */
export const SceneFields = editedLook<CustomScene>();
export const LayerFields = editedLook<SceneElement>();
