import { GripVertical } from 'lucide-react';
import { type ButtonHTMLAttributes, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { t } from '../../i18n/index.ts';
import { Popover } from '../layers/Popover.tsx';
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

/** What an item of a list is put in order by: with the mouse, the arrow keys, or by what Enter offers. */
export function Grip({
  handle: { onStep, ...drag },
  name,
  title = t('Drag to reorder'),
  id = '',
}: GripProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [isAsking, ask] = useState(false);
  useEffect(() => {
    if (id && carried === id) button.current?.focus();
  }, [id]);
  function move(step: 1 | -1) {
    carried = id;
    onStep(step, name);
    setTimeout(() => {
      carried = '';
    });
  }
  const offer = (label: string, step: 1 | -1) => (
    <button
      type="button"
      className="sd-option"
      // biome-ignore lint/a11y/noAutofocus: it was opened to choose from.
      autoFocus={step < 0}
      onClick={() => {
        // Closed first of all: it gives the focus back.
        flushSync(() => ask(false));
        move(step);
      }}
    >
      {label}
    </button>
  );
  return (
    <>
      <button
        ref={button}
        type="button"
        className="sd-grip"
        title={title}
        aria-label={withName(t('Drag to reorder'), name)}
        {...drag}
        // Pressed by a key. Screen readers keep the arrow keys for reading.
        onClick={event => event.detail === 0 && ask(!isAsking)}
        onKeyDown={event => {
          const step = stepOf(event.key);
          if (!step) return;
          event.preventDefault();
          move(step);
        }}
      >
        <GripVertical size={14} aria-hidden="true" />
      </button>
      <Popover open={isAsking} onClose={() => ask(false)} anchor={button} takesFocus ariaLabel={name}>
        {offer(t('Move up'), -1)}
        {offer(t('Move down'), 1)}
      </Popover>
    </>
  );
}
