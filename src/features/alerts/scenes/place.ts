import type { CSSProperties } from 'react';
import type { SceneElement } from '#shared/settings/customScenes.ts';

type Mirrored = Pick<SceneElement, 'flipX' | 'flipY'>;
export const mirrorOf = ({ flipX, flipY }: Mirrored) => `scale(${flipX ? -1 : 1}, ${flipY ? -1 : 1})`;

/** Where a layer stands in its scene, on stream and in the editor. */
export const placeOf = (layer: SceneElement): CSSProperties => ({
  left: `${layer.x}%`,
  top: `${layer.y}%`,
  width: `${layer.width}%`,
  height: `${layer.height}%`,
  transform: `rotate(${layer.rotation}deg) ${mirrorOf(layer)}`,
  zIndex: layer.zIndex,
});
