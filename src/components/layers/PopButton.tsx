import { type ComponentPropsWithoutRef, type CSSProperties, type ReactNode, useRef, useState } from 'react';
import { Popover } from './Popover.tsx';
import type { Placing } from './place.ts';

interface PopButtonProps extends Placing, Omit<ComponentPropsWithoutRef<'button'>, 'children'> {
  /** Names what opens. */
  label: string;
  /** What the button shows. */
  face: ReactNode;
  panelClass?: string;
  panelStyle?: CSSProperties;
  /** Made anew each time it opens. */
  children: (close: () => void) => ReactNode;
}

/** A button with what it opens: a menu or a small panel. */
export function PopButton({
  label,
  face,
  title,
  panelClass,
  panelStyle,
  children,
  side,
  align,
  gap,
  room,
  ...rest
}: PopButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <button
        {...rest}
        ref={button}
        type="button"
        // It would cover what has just opened.
        title={open ? undefined : title}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {face}
      </button>
      <Popover
        open={open}
        onClose={close}
        anchor={button}
        takesFocus
        ariaLabel={label}
        className={panelClass}
        style={panelStyle}
        side={side}
        align={align}
        gap={gap}
        room={room}
      >
        {open && children(close)}
      </Popover>
    </>
  );
}
