import { type ComponentPropsWithoutRef, Fragment, type ReactNode, useCallback } from 'react';
import { smoothBox } from './smoothBox.ts';

/** A ref for the container whose changes shall move smoothly. */
export const useSmoothBox = ({ duration }: { duration?: number } = {}) =>
  useCallback(
    (container: HTMLElement | null) => (container ? smoothBox(container, duration) : undefined),
    [duration],
  );

export const SmoothSlot = ({ className = '', children }: { className?: string; children: ReactNode }) => (
  <div ref={useSmoothBox()} className={`smooth-slot ${className}`.trim()}>
    {children}
  </div>
);

interface ViewSwapProps extends ComponentPropsWithoutRef<'div'> {
  viewKey: string | number | boolean | null | undefined;
}

/** Draws its content afresh whenever another view is chosen. */
export const ViewSwap = ({ viewKey, children, ...rest }: ViewSwapProps) => (
  <div {...rest} ref={useSmoothBox()}>
    <Fragment key={String(viewKey)}>{children}</Fragment>
  </div>
);
