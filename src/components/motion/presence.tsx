import {
  type ComponentPropsWithRef,
  type ElementType,
  Fragment,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';

export const MOTION = { FAST: 160, MOVE: 240, EASE: 'cubic-bezier(0.2, 0.8, 0.2, 1)' } as const;

export const prefersReducedMotion = () => window.matchMedia('(prefers-reduced-motion: reduce)').matches;

/**
 * Keeps something on screen while its closing animation plays: draw it while `mounted`. `opening` is a key for content
 * that starts anew, its fields empty and focused, also when it is opened again while it still closes.
 */
export function usePresence(open: boolean, delay: number = MOTION.FAST) {
  const [mounted, setMounted] = useState(open);
  const [last, setLast] = useState({ open, opening: 0 });
  if (last.open !== open) setLast({ open, opening: last.opening + Number(open) });
  // Set while drawing, so that neither opening nor a close without motion shows one stale frame.
  if (open && !mounted) setMounted(true);
  if (!open && mounted && prefersReducedMotion()) setMounted(false);

  useEffect(() => {
    if (open || !mounted) return;
    const timer = setTimeout(() => setMounted(false), delay);
    return () => clearTimeout(timer);
  }, [open, mounted, delay]);

  return { mounted: open || mounted, closing: mounted && !open, opening: last.opening };
}

/** The latest value that was drawn while `show` held: what closes keeps its content until it is gone. */
export function useLastShown<Value>(show: boolean, value: Value) {
  const last = useRef(value);
  useEffect(() => {
    if (show) last.current = value;
  });
  return show ? value : last.current;
}

interface CollapseProps extends ComponentPropsWithRef<'div'> {
  show: boolean;
  /** Space above the content, in pixels, that opens and closes with it. */
  gap?: number;
}

/** Unfolds its content, and folds it away again. */
export function Collapse({ show, gap = 0, className = '', children, ...rest }: CollapseProps) {
  const [open, setOpen] = useState(show);
  const { mounted, opening } = usePresence(show, MOTION.MOVE + 20);
  const content = useLastShown(show, children);

  useEffect(() => {
    if (!show) {
      setOpen(false);
      return;
    }
    // The browser has to have drawn the closed state once, or there is nothing to open from.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setOpen(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [show]);

  if (!mounted) return null;
  return (
    <div
      className={show && open ? 'ui-collapse open' : 'ui-collapse'}
      style={{ '--reveal-gap': `${gap}px` }}
      aria-hidden={!show || undefined}
      inert={!show}
    >
      <div className={`ui-collapse-inner ${className}`.trim()} {...rest}>
        <Fragment key={opening}>{content}</Fragment>
      </div>
    </div>
  );
}

type PresenceProps<Kind extends ElementType> = {
  show: boolean;
  as?: Kind;
  className?: string;
  children?: ReactNode;
} & Omit<ComponentPropsWithRef<Kind>, 'show' | 'as' | 'className' | 'children'>;

/** An element that fades out before it leaves. */
export function Presence<Kind extends ElementType = 'div'>({
  show,
  as,
  className = '',
  children,
  ...rest
}: PresenceProps<Kind>) {
  const { mounted, closing } = usePresence(show);
  const content = useLastShown(show, children);
  if (!mounted) return null;
  const Element: ElementType = as ?? 'div';
  return (
    <Element
      {...rest}
      className={`ui-leave ${className}`.trim()}
      data-closing={closing || undefined}
      aria-hidden={closing || undefined}
      inert={closing}
    >
      {content}
    </Element>
  );
}
