import {
  type CustomScene,
  type SceneElement,
  sanitizeSceneElement,
  sanitizeScenes,
} from '#shared/settings/customScenes.ts';
import { newId } from '#shared/settings/rules.ts';
import { t, viewerWords } from '../../../../i18n/index.ts';
import { SQUARE } from './geometry.ts';

export type LayerType = SceneElement['type'];
type Layers = readonly SceneElement[];

const newLayerId = () => newId('layer-');

const WIDTHS: Record<LayerType, number> = { text: 30, emoji: 10, avatar: 8, image: 15 };

/** A layer in the middle of the scene, as the streamer finds it after adding one. */
export function newSceneElement(type: LayerType): SceneElement {
  const width = WIDTHS[type];
  const height = type === 'text' ? 10 : width * SQUARE;
  const isEmoji = type === 'emoji';
  return {
    // The store knows what a layer is made of.
    ...sanitizeSceneElement({ id: newLayerId(), type })!,
    x: 50 - width / 2,
    y: 50 - height / 2,
    width,
    height,
    text: type === 'text' ? viewerWords.t('Hello {user}!') : '',
    emoji: isEmoji ? '👋' : '',
    fontSize: isEmoji ? 64 : 28,
    textShadow: true,
    enterAnimation: { type: 'pop', durationMs: 400, easing: 'ease-out' },
    loopAnimation: isEmoji ? { type: 'wave', durationMs: 800, iterationCount: 'infinite' } : null,
    exitAnimation: { type: 'fade', durationMs: 350, easing: 'ease-in' },
  };
}

export const newScene = (name: string): CustomScene => sanitizeScenes([{ id: newId('scene-'), name }])![0]!;

export const copyScene = (scene: CustomScene): CustomScene => ({
  ...scene,
  id: newId('scene-'),
  name: t('{name} copy', { name: scene.name }),
  elements: scene.elements.map(layer => ({ ...layer, id: newLayerId() })),
});

/** In front of all others. */
export const addLayer = (layers: Layers, layer: SceneElement): SceneElement[] => [
  ...layers,
  { ...layer, zIndex: Math.max(-1, ...layers.map(({ zIndex }) => zIndex)) + 1 },
];

/** A little aside, so that both can be seen. */
export const copyLayer = (layer: SceneElement): SceneElement => ({
  ...layer,
  id: newLayerId(),
  x: Math.min(95, layer.x + 2),
  y: Math.min(95, layer.y + 2),
});

/** From the front to the back. */
export const frontFirst = (layers: Layers) => layers.toSorted((a, b) => a.zIndex - b.zIndex).reverse();

/** Gives a layer the place of another one in the order from front to back. */
export function reorderLayers(layers: Layers, id: string, target: string): SceneElement[] {
  const order = frontFirst(layers).map(layer => layer.id);
  const place = order.indexOf(target);
  order.splice(order.indexOf(id), 1);
  order.splice(place, 0, id);
  order.reverse();
  return layers.map(layer => ({ ...layer, zIndex: order.indexOf(layer.id) }));
}
