import { GripVertical } from 'lucide-react';
import type { DragCard } from '../../../components/controls/useDragReorder.ts';
import { t } from '../../../i18n/index.ts';

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

/** Another order with one of the list moved by a step; the same at its ends. */
export const movedBy = <Item,>(list: readonly Item[], from: number, step: number): Item[] =>
  list[from + step] === undefined
    ? [...list]
    : list.toSpliced(from, 1).toSpliced(from + step, 0, list[from]!);

interface GripProps {
  drag: DragCard;
  /** What is moved. */
  name: string;
  /** By the arrow keys. */
  onMove: (step: number) => void;
}

/** What a card is dragged by. */
export const Grip = ({ drag, name, onMove }: GripProps) => (
  <button
    type="button"
    className="quick-grip"
    title={t('Drag to reorder')}
    aria-label={`${t('Drag to reorder')}: ${name}`}
    {...drag.handle}
    onKeyDown={event => {
      const step = STEPS[event.key];
      if (!step) return;
      event.preventDefault();
      onMove(step);
    }}
  >
    <GripVertical size={13} aria-hidden="true" />
  </button>
);
