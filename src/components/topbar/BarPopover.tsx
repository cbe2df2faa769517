import './topbar.css';
import { type ReactNode, useRef, useState } from 'react';
import { Popover } from '../layers/index.ts';

interface BarPopoverProps {
  /** Names the panel. */
  label: string;
  /** What the button shows. */
  face: ReactNode;
  className?: string;
  title?: string;
  ariaLabel?: string;
  width?: number;
  /** The panel is made anew each time it opens. */
  children: (close: () => void) => ReactNode;
}

/** A button of the top bar and the panel that opens under it. */
export function BarPopover({
  label,
  face,
  className = 'ui-topbtn',
  title,
  ariaLabel,
  width = 360,
  children,
}: BarPopoverProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <button
        ref={button}
        type="button"
        className={className}
        title={open ? undefined : title}
        aria-label={ariaLabel}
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
        align="end"
        gap={8}
        takesFocus
        ariaLabel={label}
        className="bar-panel"
        style={{ width: `min(${width}px, 100vw - 2rem)` }}
      >
        {open && children(close)}
      </Popover>
    </>
  );
}

/** A label and its shorter form for narrow windows. */
export const BarLabel = ({ long, short }: { long: string; short: string }) => (
  <>
    <span className="bar-long">{long}</span>
    <span className="bar-short">{short}</span>
  </>
);
