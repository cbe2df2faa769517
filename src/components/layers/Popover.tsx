import { type CSSProperties, Fragment, type ReactNode, type RefObject, useRef } from 'react';
import { useLastShown, usePresence } from '../motion/index.ts';
import { Portal } from './Portal.tsx';
import { type Placing, usePlace } from './place.ts';
import { useBorrowedFocus, useLayer } from './stack.ts';

interface PopoverProps extends Placing {
  open: boolean;
  onClose: () => void;
  /** In place of `onClose`, where the key does more. */
  onEscape?: () => void;
  /** The control that opened it: a press there is the control's own business. */
  anchor: RefObject<HTMLElement | null>;
  /** For content with controls of its own: the focus moves in and stays until it closes. */
  takesFocus?: boolean;
  ariaLabel?: string;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** What hangs off a control: menus and pickers. Escape and a press elsewhere close it. */
export function Popover({
  open,
  onClose,
  onEscape = onClose,
  anchor,
  takesFocus = false,
  ariaLabel,
  className = '',
  style,
  children,
  ...placing
}: PopoverProps) {
  const box = useRef<HTMLDivElement>(null);
  const { mounted, closing, opening } = usePresence(open);
  const content = useLastShown(open, children);

  usePlace(mounted, () => anchor.current, box, placing);
  useBorrowedFocus(open && takesFocus, box);
  useLayer(open, {
    parts: () => [box.current, anchor.current],
    onEscape() {
      onEscape();
      anchor.current?.focus({ preventScroll: true });
    },
    onPressOutside: onClose,
    trap: takesFocus ? () => box.current : undefined,
  });

  if (!mounted) return null;
  return (
    <Portal>
      <div
        ref={box}
        className={`ui-pop ui-leave ${className}`.trim()}
        style={style}
        data-closing={closing || undefined}
        inert={closing}
        {...(takesFocus && { role: 'dialog', 'aria-label': ariaLabel, tabIndex: -1 })}
      >
        <Fragment key={opening}>{content}</Fragment>
      </div>
    </Portal>
  );
}
