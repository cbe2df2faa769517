import { GripVertical } from 'lucide-react';
import { type ButtonHTMLAttributes, useEffect, useRef } from 'react';
import { t } from '../../i18n/index.ts';
import { withName } from './withName.ts';

const STEPS = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 } as const;

/** Which way an arrow key takes an item. */
export const stepOf = (key: string): 1 | -1 | undefined => STEPS[key as keyof typeof STEPS];

/** What the arrow keys have just taken into another list, where it is drawn anew. */
let carried = '';

export interface GripHandle
  extends Pick<
    ButtonHTMLAttributes<HTMLButtonElement>,
    | 'draggable'
    | 'onDragStart'
    | 'onDragEnd'
    | 'onPointerDown'
    | 'onPointerMove'
    | 'onPointerUp'
    | 'onPointerCancel'
  > {
  /** One place on, or back. */
  onStep: (step: 1 | -1, name: string) => void;
}

interface GripProps {
  handle: GripHandle;
  /** What is moved. */
  name: string;
  title?: string;
  /** Where lists share their items: the focus follows it from one to the other. */
  id?: string;
}

/** What an item of a list is put in order by: with the mouse, or with the arrow keys. */
export function Grip({
  handle: { onStep, ...drag },
  name,
  title = t('Drag to reorder'),
  id = '',
}: GripProps) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (id && carried === id) button.current?.focus();
  }, [id]);
  return (
    <button
      ref={button}
      type="button"
      className="sd-grip"
      title={title}
      aria-label={withName(t('Drag to reorder'), name)}
      {...drag}
      onKeyDown={event => {
        const step = stepOf(event.key);
        if (!step) return;
        event.preventDefault();
        carried = id;
        onStep(step, name);
        setTimeout(() => {
          carried = '';
        });
      }}
    >
      <GripVertical size={14} aria-hidden="true" />
    </button>
  );
}
