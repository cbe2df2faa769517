/*
 * Moves, deletes or duplicates the selected layer from the keyboard. One listener on the window
 * serves the hook's whole life and hands the outcome to the callbacks in `options`.
 */
import { useEffect } from 'react';
import { isCommandKey } from '../../../../components/controls/keys.ts';
import { useLatest } from '../../../../services/useLatest.ts';
import { type Box, keepInside } from './geometry.ts';
import type { SceneCanvasProps } from './SceneCanvas.tsx';

/**
 * In percent of the canvas, like the layer's position.
 */
const STEP = 0.5;
const LONG_STEP = 5;
const ARROWS = new Map([
  ['ArrowLeft', [-1, 0]],
  ['ArrowRight', [1, 0]],
  ['ArrowUp', [0, -1]],
  ['ArrowDown', [0, 1]],
] as const);

/** Has a use for the keys itself. */
const takesKeys = (element: EventTarget | null) =>
  element instanceof HTMLElement &&
  (element.isContentEditable || element.matches('input, textarea, select, [role=combobox]'));

type Options = Pick<SceneCanvasProps, 'selected' | 'onUpdate' | 'onDelete' | 'onDuplicate'>;

/** The keys for the selected layer. */
export function useLayerKeys(options: Options) {
  // The effect runs once, so its listener must read the options through this ref, or it would keep
  // acting on the first selection.
  const latest = useLatest(options);

  useEffect(() => {
    function press(event: KeyboardEvent) {
      const { selected: layer, onUpdate, onDelete, onDuplicate } = latest.current;
      // Keys typed into a field must stay there, or Backspace would delete the layer.
      if (!layer || event.defaultPrevented || takesKeys(event.target)) return;
      const arrow = ARROWS.get(event.key as 'ArrowUp');
      if (event.key === 'Delete' || event.key === 'Backspace') onDelete(layer.id);
      else if (isCommandKey(event, 'd')) onDuplicate(layer.id);
      else if (arrow) {
        const step = event.shiftKey ? LONG_STEP : STEP;
        const moved: Box = { ...layer, x: layer.x + arrow[0] * step, y: layer.y + arrow[1] * step };
        // At a width of 10, a step right from 89.8 ends at 90.
        const { x, y } = keepInside(moved);
        onUpdate(layer.id, { x, y });
      } else return;
      // Reached only when a key was used; others keep their browser behaviour.
      event.preventDefault();
    }
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
