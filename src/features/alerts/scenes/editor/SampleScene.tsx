/*
 * Draws a fixed example scene of four layers, which the editor shows while there are no scenes.
 * They go through the same placeOf and LayerContent as the layers on the canvas, but without
 * buttons or handles, so they can't be selected or moved.
 */
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { Sample } from '../../../../components/page/index.ts';
import { t } from '../../../../i18n/index.ts';
import { placeOf } from '../place.ts';
import { newSceneElement } from './edits.ts';
import { LayerContent } from './SceneCanvas.tsx';

/**
 * A function, so that t runs on each render and not once on import. Places and sizes are
 * percentages of the canvas: on 1920×1080 the avatar's 10 by 17.8 is 192 by about 192 pixels,
 * nearly square.
 */
const layers = (): SceneElement[] => [
  { ...newSceneElement('avatar'), x: 29, y: 30, width: 10, height: 17.8 },
  { ...newSceneElement('text'), x: 41, y: 30, width: 36, height: 9, fontSize: 64, fontWeight: 800 },
  {
    ...newSceneElement('text'),
    x: 41,
    y: 40,
    width: 36,
    height: 7,
    fontSize: 40,
    text: t('just followed!'),
  },
  { ...newSceneElement('emoji'), x: 72, y: 28, width: 9, height: 16 },
];

/** What a scene looks like while it is made. */
export const SampleScene = ({ width }: { width: number }) => (
  <Sample>
    <div className="canvas">
      <div className="canvas-layers">
        {layers().map(layer => (
          <div key={layer.id} className="canvas-layer" style={placeOf(layer)}>
            <span className="canvas-content">
              <LayerContent layer={layer} width={width} />
            </span>
          </div>
        ))}
      </div>
    </div>
  </Sample>
);
