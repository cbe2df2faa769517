import type { CSSProperties } from 'react';
import type { SceneElement } from '#shared/settings/customScenes.ts';

/** Where a layer stands in its scene, on stream and in the editor. */
export const placeOf = (layer: SceneElement): CSSProperties => ({
  left: `${layer.x}%`,
  top: `${layer.y}%`,
  width: `${layer.width}%`,
  height: `${layer.height}%`,
  rotate: `${layer.rotation}deg`,
  scale: `${layer.flipX ? -1 : 1} ${layer.flipY ? -1 : 1}`,
  zIndex: layer.zIndex,
});
