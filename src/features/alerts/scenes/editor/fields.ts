import type { CustomScene, SceneElement } from '#shared/settings/customScenes.ts';
import { fieldsOf } from '../../fields.tsx';

/** Tied to the selected scene, and to the selected layer. */
export const SceneFields = fieldsOf<CustomScene>();
export const LayerFields = fieldsOf<SceneElement>();
