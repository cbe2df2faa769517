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
  disabled?: boolean;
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
  disabled = false,
  width = 360,
  children,
}: BarPopoverProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  const isOpen = open && !disabled;
  return (
    <>
      <button
        ref={button}
        type="button"
        className={className}
        title={isOpen ? undefined : title}
        aria-label={ariaLabel}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-disabled={disabled || undefined}
        onClick={() => setOpen(!isOpen && !disabled)}
      >
        {face}
      </button>
      <Popover
        open={isOpen}
        onClose={close}
        anchor={button}
        align="end"
        gap={8}
        takesFocus
        ariaLabel={label}
        className="bar-panel"
        style={{ width: `min(${width}px, 100vw - 2rem)` }}
      >
        {isOpen && children(close)}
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
