import './topbar.css';
import type { ReactNode } from 'react';
import { PopButton } from '../layers/index.ts';

interface BarPopoverProps {
  /** Names the panel. */
  label: string;
  /** What the button shows. */
  face: ReactNode;
  className?: string;
  title?: string;
  ariaLabel?: string;
  width?: number;
  children: (close: () => void) => ReactNode;
}

/** A button of the top bar and the panel that opens under it. */
export const BarPopover = ({ className = 'ui-topbtn', ariaLabel, width = 360, ...rest }: BarPopoverProps) => (
  <PopButton
    {...rest}
    className={className}
    aria-label={ariaLabel}
    align="end"
    gap={8}
    panelClass="bar-panel"
    panelStyle={{ width: `min(${width}px, 100vw - 2rem)` }}
  />
);

/** A label and its shorter form for narrow windows. */
export const BarLabel = ({ long, short }: { long: string; short: string }) => (
  <>
    <span className="bar-long">{long}</span>
    <span className="bar-short">{short}</span>
  </>
);
