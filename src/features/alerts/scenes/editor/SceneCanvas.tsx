/*
 * Draws the layers of a scene as buttons on a canvas and turns pointer gestures into places and
 * sizes, in percent of that canvas. Press selects a layer and notes where the pointer started,
 * move works out the new box from the layer as it was at the start, and release clears the
 * gesture. Changes go out through onUpdate and come back in `scene`, so no position is kept
 * locally. While a scene is tried, its layers stay mounted but hidden and SceneTrial plays in
 * their place.
 */
import { CircleUserRound, Image } from 'lucide-react';
import { type PointerEvent, useRef, useState } from 'react';
import type { CustomScene, SceneElement } from '#shared/settings/customScenes.ts';
import { IconButton } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { mirrorOf, placeOf } from '../place.ts';
import { ALIGNED, EmojiGlyph, ScenePicture, SceneText } from '../SceneLayer.tsx';
import type { LayerType } from './edits.ts';
import { type Guides, HANDLES, type Handle, moveBox, NO_GUIDES, resizeBox } from './geometry.ts';
import { LAYER_ICONS, layerLabel } from './LayerList.tsx';
import { SceneTrial, VIEWER } from './SceneTrial.tsx';
import { useLayerKeys } from './useLayerKeys.ts';

interface ContentProps {
  layer: SceneElement;
  /** The width of the stream, in pixels. */
  width: number;
}

/** Something for each placeholder, as long as usual. */
const SAMPLE = { ...VIEWER, eventType: 'follow', value: '100', giftName: 'Rose' };

/** What a layer is, not how it will look to the pixel: that is what the test is for. */
export function LayerContent({ layer, width }: ContentProps) {
  switch (layer.type) {
    // `--room` hands the layer's width to the styles in container units: a width of 36 becomes
    // 36cqw, which is 36% of the query container's width.
    case 'text':
      return (
        <span
          className="canvas-text"
          style={{ '--room': `${layer.width}cqw`, justifyContent: ALIGNED[layer.textAlign] }}
        >
          <SceneText layer={layer} context={SAMPLE} width={width} whenEmpty={t('(text)')} />
        </span>
      );
    case 'emoji':
      return <EmojiGlyph emoji={layer.emoji} />;
    case 'avatar':
      return <CircleUserRound className="scene-picture" strokeWidth={1.2} aria-hidden="true" />;
    case 'image':
      // Without a URL there is nothing to load, so an icon takes the picture's place.
      return layer.imageUrl ? (
        <ScenePicture url={layer.imageUrl} />
      ) : (
        <Image className="scene-picture" strokeWidth={1} aria-hidden="true" />
      );
  }
}

interface Drag {
  /** The layer's. */
  id: string;
  /** None for the whole layer. */
  handle: Handle | undefined;
  /**
   * Where the pointer went down, in client pixels. Travel is measured from here, not from the
   * previous move.
   */
  x: number;
  y: number;
}

export interface SceneCanvasProps {
  scene: CustomScene;
  selected: SceneElement | undefined;
  /** It plays here, in place of its layers. */
  isTried: boolean;
  /**
   * SceneTrial calls it when the scene's duration has passed.
   */
  onTried: () => void;
  /** The size of the stream, in pixels. */
  width: number;
  height: number;
  /** Undefined for none. */
  onSelect: (id?: string) => void;
  /**
   * Called for each move of a drag, with only the fields that the move or resize worked out.
   */
  onUpdate: (id: string, fields: Partial<SceneElement>) => void;
  onAdd: (type: LayerType) => void;
  onDelete: (id: string) => void;
  onDuplicate: (id: string) => void;
}

/** Where the layers of a scene are placed, with the mouse or the keyboard. */
export function SceneCanvas(props: SceneCanvasProps) {
  const { scene, selected, isTried, onTried, width, height, onSelect, onUpdate, onAdd } = props;
  const canvas = useRef<HTMLDivElement>(null);
  const [drag, setDrag] = useState<Drag | null>(null);
  /** The dragged layer before its first move: a number that was just typed is in it by then. */
  const start = useRef<SceneElement>(undefined);
  const [guides, setGuides] = useState<Guides>(NO_GUIDES);
  // Needs the whole props, which is why they aren't destructured in the signature: onDelete and
  // onDuplicate are not used by the rest of this component.
  useLayerKeys(props);

  // Serves both the canvas and its layers. A press on the bare canvas comes without a layer and
  // clears the selection.
  function press(event: PointerEvent, layer?: SceneElement) {
    if (event.button !== 0) return;
    // Without this a press on a layer would also reach the canvas, whose own handler would clear
    // the selection again.
    event.stopPropagation();
    // A number that is still being typed counts for the layer that was selected.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    onSelect(layer?.id);
    if (!layer) return;
    // Moves count wherever the mouse goes.
    canvas.current!.setPointerCapture(event.pointerId);
    // Each handle carries its name in data-handle. A press anywhere else on the layer finds none,
    // so the whole layer moves.
    const { handle } = (event.target as HTMLElement).dataset;
    // Otherwise move would go on from the box of the previous drag.
    start.current = undefined;
    setDrag({ id: layer.id, handle: handle as Handle | undefined, x: event.clientX, y: event.clientY });
  }

  function move({ clientX, clientY, shiftKey }: PointerEvent) {
    if (!drag) return;
    const { id: dragged, handle } = drag;
    // Looked up on the first move only. Each later move is worked out from the same box with the
    // full travel, so rounding and snapping can't add up over a drag.
    start.current ??= scene.elements.find(({ id }) => id === dragged);
    const layer = start.current;
    // The layer may have left the scene between the press and the first move.
    if (!layer) return;
    const box = canvas.current!.getBoundingClientRect();
    // Turns pixels on screen into percent of the canvas: on a box 800 pixels wide, 40 pixels to
    // the right are 40 / 800 * 100 = 5. The box is measured on each move, so it needn't be as
    // large as the stream.
    const travel = {
      x: ((clientX - drag.x) / box.width) * 100,
      y: ((clientY - drag.y) / box.height) * 100,
    };
    // Shift reverses the layer's own aspect setting for as long as it is held: a locked layer
    // resizes freely and an unlocked one is treated as locked. Resizing ends here and sets no
    // guides.
    if (handle) return onUpdate(layer.id, resizeBox(layer, handle, travel, layer.aspectLocked !== shiftKey));
    // The dragged layer is left out, as it would otherwise be among its own snapping targets.
    const others = scene.elements.filter(({ id }) => id !== layer.id);
    // The guides are split off because they belong to the canvas; only the rest may be written
    // into the layer.
    const { guides: touched, ...place } = moveBox(layer, travel, shiftKey ? undefined : others);
    setGuides(touched);
    onUpdate(layer.id, place);
  }

  // Also handles a cancelled pointer. The moves have been sent already, so the layer stays where
  // the last one put it.
  function release() {
    setDrag(null);
    setGuides(NO_GUIDES);
  }

  // The order of these keys is the order of the buttons, and the Record type makes a missing layer
  // type a compile error.
  const addLabels: Record<LayerType, string> = {
    text: t('Add text'),
    emoji: t('Add emoji'),
    avatar: t('Add avatar'),
    image: t('Add image'),
  };
  return (
    <>
      <div className="canvas-bar">
        <span className="canvas-add">
          {t('Add')}
          {(Object.keys(addLabels) as LayerType[]).map(type => {
            const Icon = LAYER_ICONS[type];
            return (
              <IconButton
                key={type}
                small
                icon={Icon}
                iconSize={15}
                title={addLabels[type]}
                onClick={() => onAdd(type)}
              />
            );
          })}
        </span>
        <span className="sd-hint">
          {isTried
            ? t('Tests are locked, so the scene plays here only.')
            : t('{width}×{height} · Shift = no-snap · Del = delete', { width, height })}
        </span>
      </div>
      <div className="canvas-room">
        <div
          ref={canvas}
          className="canvas"
          onPointerDown={event => press(event)}
          onPointerMove={move}
          onPointerUp={release}
          onPointerCancel={release}
        >
          {isTried && <SceneTrial scene={scene} width={width} height={height} onEnd={onTried} />}
          <div className="canvas-layers" hidden={isTried}>
            {scene.elements.map(layer => {
              // Mirrored handles would go the wrong way.
              const place = placeOf({ ...layer, flipX: false, flipY: false });
              // The flip goes on the content alone, through mirrorOf. Opacity sits there too, so
              // the handles of a faint layer stay visible: 0.5 for the scene and 0.4 for the layer
              // give 0.2 for the content. onClick selects again for the sake of the keyboard,
              // which sends no pointer press.
              return (
                <button
                  key={layer.id}
                  type="button"
                  className="canvas-layer"
                  aria-label={layerLabel(layer)}
                  aria-pressed={layer.id === selected?.id}
                  style={place}
                  onPointerDown={event => press(event, layer)}
                  onClick={() => onSelect(layer.id)}
                >
                  <span
                    className="canvas-content"
                    style={{ transform: mirrorOf(layer), opacity: scene.opacity * layer.opacity }}
                  >
                    <LayerContent layer={layer} width={width} />
                  </span>
                  {layer.id === selected?.id &&
                    Object.keys(HANDLES).map(handle => (
                      <i key={handle} className="canvas-handle" data-handle={handle} />
                    ))}
                </button>
              );
            })}
          </div>
          {guides.x.map(x => (
            <i key={x} className="canvas-guide" style={{ left: `${x}%`, width: 1, height: '100%' }} />
          ))}
          {guides.y.map(y => (
            <i key={y} className="canvas-guide" style={{ top: `${y}%`, width: '100%', height: 1 }} />
          ))}
        </div>
      </div>
    </>
  );
}
