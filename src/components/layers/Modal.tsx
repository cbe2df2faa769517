import { Fragment, type ReactNode, type RefObject, useRef } from 'react';
import { useLastShown, usePresence } from '../motion/index.ts';
import { Portal } from './Portal.tsx';
import { useFocusTrap } from './stack.ts';

interface BackdropProps {
  open: boolean;
  onClose: () => void;
  box: RefObject<HTMLElement | null>;
  className?: string;
  children: (closing: boolean) => ReactNode;
}

/** The dimmed page behind a dialog. A press on it closes the dialog. */
export function Backdrop({ open, onClose, box, className = '', children }: BackdropProps) {
  const backdrop = useRef<HTMLDivElement>(null);
  const { mounted, closing, opening } = usePresence(open);
  useFocusTrap(open, box, onClose, ({ target, button, clientX }) => {
    // Dragging the scroll bar is no press on the page behind.
    const onBar = clientX >= (backdrop.current?.clientWidth ?? 0);
    if (target === backdrop.current && button === 0 && !onBar) onClose();
  });

  if (!mounted) return null;
  return (
    <Portal>
      <div
        ref={backdrop}
        className={`sd-modal-backdrop ${className}`.trim()}
        data-closing={closing || undefined}
        inert={closing}
      >
        <Fragment key={opening}>{children(closing)}</Fragment>
      </div>
    </Portal>
  );
}

export interface ModalProps {
  open: boolean;
  onClose: () => void;
  /** Names the dialog for a screen reader, where no heading inside does. */
  title?: string;
  /** Id of the heading that names it. */
  labelledBy?: string;
  width?: number;
  children: ReactNode;
}

export function Modal({ open, onClose, title, labelledBy, width = 560, children }: ModalProps) {
  const box = useRef<HTMLDivElement>(null);
  const content = useLastShown(open, children);
  return (
    <Backdrop open={open} onClose={onClose} box={box}>
      {closing => (
        <div
          ref={box}
          className="sd-modal"
          style={{ maxWidth: width }}
          role="dialog"
          aria-modal="true"
          aria-label={labelledBy ? undefined : title}
          aria-labelledby={labelledBy}
          tabIndex={-1}
          data-closing={closing || undefined}
        >
          {content}
        </div>
      )}
    </Backdrop>
  );
}
