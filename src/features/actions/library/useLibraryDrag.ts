/*
 * Turns browser drag events into drops beside a row or onto a group. The handle notes the dragged
 * id, rows and groups work out the drop under the pointer, and letting go clears everything before
 * the drop is reported. The id sits in a ref so that handlers read it at once; the two states only
 * drive how rows and groups look.
 */
import { type DragEvent, useMemo, useRef, useState } from 'react';
import type { GripHandle } from '../../../components/controls/index.ts';
import { useLatest } from '../../../services/useLatest.ts';
import type { Drop } from '../groups.ts';

/**
 * Compares as text, so both sides need their keys in the same order; the literals in `row` and
 * `group` see to that.
 */
const isSame = (a: Drop | null, b: Drop) => JSON.stringify(a) === JSON.stringify(b);

/** Drags actions beside others and onto the heads of groups. It stays the same object while nothing is dragged. */
export function useLibraryDrag(
  onDrop: (id: string, drop: Drop) => void,
  onStep: (id: string, step: 1 | -1, name: string) => void,
) {
  const dragged = useRef('');
  const [target, setTarget] = useState<Drop | null>(null);
  const [moving, setMoving] = useState('');
  // Lets the memoized handlers reach the current callbacks without listing them as dependencies.
  const latest = useLatest({ onDrop, onStep });

  return useMemo(() => {
    function end() {
      dragged.current = '';
      setMoving('');
      setTarget(null);
    }

    const takes = (dropAt: (event: DragEvent) => Drop) => ({
      onDragOver(event: DragEvent) {
        // Files or text dragged in from elsewhere leave the ref empty. Without `preventDefault`
        // the browser then refuses them here.
        if (!dragged.current) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'move';
        const next = dropAt(event);
        // This event repeats while the pointer rests; keeping the old object spares a render each
        // time.
        setTarget(old => (isSame(old, next) ? old : next));
      },
      onDragLeave({ currentTarget, clientX, clientY }: DragEvent) {
        // Every part inside that the pointer passes is left too.
        const { left, right, top, bottom } = currentTarget.getBoundingClientRect();
        const isInside = clientX > left && clientX < right && clientY > top && clientY < bottom;
        if (!isInside) setTarget(null);
      },
      onDrop(event: DragEvent) {
        const id = dragged.current;
        if (!id) return;
        event.preventDefault();
        const drop = dropAt(event);
        // Empties the ref, which is why the id is read first.
        end();
        // A row dropped beside itself changes nothing and is not reported; a drop on a group
        // always is.
        if (drop.kind === 'group' || drop.id !== id) latest.current.onDrop(id, drop);
      },
    });

    return {
      handle: (id: string): GripHandle => ({
        draggable: true,
        onDragStart(event: DragEvent) {
          dragged.current = id;
          event.dataTransfer.effectAllowed = 'move';
          event.dataTransfer.setData('text/plain', id);
          const row = event.currentTarget.closest('.action-row');
          if (row) event.dataTransfer.setDragImage(row, 16, 16);
          // The browser takes the picture first, and the row fades afterwards.
          setTimeout(() => dragged.current === id && setMoving(id));
        },
        onDragEnd: end,
        onStep: (step, name) => latest.current.onStep(id, step, name),
      }),
      row: (id: string) => ({
        'data-dragging': moving === id || undefined,
        'data-mark':
          target?.kind === 'row' && target.id === id && moving !== id ? target.position : undefined,
        ...takes(event => {
          const { top, height } = event.currentTarget.getBoundingClientRect();
          // With top 100 and height 40 the middle is 120: a pointer at 119 gives "above", at 120
          // "below".
          return { kind: 'row', id, position: event.clientY < top + height / 2 ? 'above' : 'below' };
        }),
      }),
      group: (key: string) => ({
        'data-target': (target?.kind === 'group' && target.key === key) || undefined,
        ...takes(() => ({ kind: 'group', key })),
      }),
    };
  }, [moving, target]);
}
export type LibraryDrag = ReturnType<typeof useLibraryDrag>;
