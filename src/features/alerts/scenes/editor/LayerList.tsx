/*
 * Shows the layers of a scene as rows to select, delete and reorder, and supplies the icon and
 * label of a layer, which the canvas uses too. A drag starts with a press on a grip, which notes
 * the row and the height; move works out the row under the pointer, and drop reports a single
 * reorder. Until then the order stays as it is and the rows are only marked through data
 * attributes. Steps from the grip bypass the drag state and call onReorder directly.
 */
import { ChevronDown, CircleUserRound, Image, Smile, Trash2, Type } from 'lucide-react';
import { type PointerEvent, useRef, useState } from 'react';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { Grip, IconButton } from '../../../../components/controls/index.ts';
import { sayPlace } from '../../../../components/controls/useDragReorder.ts';
import { t } from '../../../../i18n/index.ts';
import { frontFirst, type LayerType } from './edits.ts';

/** A click that trembles is no drag. */
const DRAGS_AFTER_PX = 5;
const LONGEST_LABEL = 40;

/**
 * `satisfies` makes a layer type without an icon a compile error, while each entry keeps its own
 * exact type.
 */
export const LAYER_ICONS = {
  text: Type,
  emoji: Smile,
  avatar: CircleUserRound,
  image: Image,
} as const satisfies Record<LayerType, unknown>;

export function layerLabel({ type, text, emoji, imageUrl }: SceneElement) {
  switch (type) {
    case 'text':
      return [...text].slice(0, LONGEST_LABEL).join('') || t('(text)');
    case 'emoji':
      return emoji || t('emoji');
    case 'avatar':
      return t('Avatar');
    case 'image':
      return imageUrl ? t('Image') : t('Image (no URL)');
  }
}

/**
 * Exists from the press on a grip until the pointer is released or cancelled.
 */
interface Drag {
  id: string;
  startY: number;
  /** The row under the pointer, once it is a drag. */
  over: string | null;
}

interface LayerListProps {
  layers: readonly SceneElement[];
  selected: string | undefined;
  onSelect: (id: string) => void;
  /**
   * Both are ids of layers: the one that moves, then the row it was dropped on or stepped to.
   */
  onReorder: (id: string, target: string) => void;
  onDelete: (id: string) => void;
}

/** The layers of a scene, the front one first. */
export function LayerList({ layers, selected, onSelect, onReorder, onDelete }: LayerListProps) {
  const [isOpen, setOpen] = useState(true);
  const [drag, setDrag] = useState<Drag | null>(null);
  const list = useRef<HTMLUListElement>(null);
  const rows = frontFirst(layers);

  function move({ clientY }: PointerEvent) {
    if (!drag || !list.current) return;
    // The threshold counts only until the drag has begun. After a press at 200, a move to 204 is
    // ignored and one to 205 starts the drag; from then on even 201 is followed.
    if (drag.over === null && Math.abs(clientY - drag.startY) < DRAGS_AFTER_PX) return;
    // Picks the first row whose bottom edge is below the pointer. With rows ending at 30, 60 and
    // 90, a pointer at 45 gives index 1. Above the list it is the first row; below it findIndex
    // gives -1, which `at` reads as the last row. The children must stay in the order of `rows`
    // for this to hold.
    const below = [...list.current.children].findIndex(row => clientY < row.getBoundingClientRect().bottom);
    const over = rows.at(below)!.id;
    // Moves within the same row set no state, so they cause no render.
    if (over !== drag.over) setDrag({ ...drag, over });
  }
  function drop() {
    // `over` is still null after a mere click, and equals the layer's own id when it was brought
    // back to its place. Neither is a reorder.
    if (drag?.over && drag.over !== drag.id) onReorder(drag.id, drag.over);
    setDrag(null);
  }

  return (
    <section className="scene-layers">
      <button type="button" className="scenes-head" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <h2 className="ui-section-title">{t('Layers')}</h2>
        <span className="scenes-count">{layers.length}</span>
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      {isOpen && (
        <ul ref={list} className="scenes-list">
          {rows.map((layer, index) => {
            const Icon = LAYER_ICONS[layer.type];
            const label = layerLabel(layer);
            return (
              <li
                key={layer.id}
                className="scenes-row"
                data-selected={layer.id === selected || undefined}
                data-dragged={(drag?.over && layer.id === drag.id) || undefined}
                data-over={(layer.id === drag?.over && layer.id !== drag.id) || undefined}
              >
                <Grip
                  name={label}
                  handle={{
                    onPointerDown(event) {
                      if (event.button !== 0) return;
                      // Later moves go to this grip even when the pointer is over other rows, so
                      // the drag isn't lost.
                      event.currentTarget.setPointerCapture(event.pointerId);
                      setDrag({ id: layer.id, startY: event.clientY, over: null });
                    },
                    onPointerMove: move,
                    onPointerUp: drop,
                    // A cancelled pointer gives up the drag without reordering.
                    onPointerCancel: () => setDrag(null),
                    onStep(step, name) {
                      // A step past either end finds no row: from index 0, a step of -1 looks up
                      // rows[-1], which is undefined.
                      const target = rows[index + step];
                      if (!target) return;
                      onReorder(layer.id, target.id);
                      sayPlace(name, index + step, rows.length);
                    },
                  }}
                />
                <button
                  type="button"
                  className="scene-pick"
                  aria-pressed={layer.id === selected}
                  onClick={() => onSelect(layer.id)}
                >
                  <Icon size={14} aria-hidden="true" />
                  <span translate="no">{label}</span>
                </button>
                <IconButton
                  small
                  icon={Trash2}
                  iconSize={13}
                  title={t('Delete layer')}
                  onClick={() => onDelete(layer.id)}
                />
              </li>
            );
          })}
        </ul>
      )}
    </section>
  );
}
