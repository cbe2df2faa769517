/*
 * Draws a tooltip in a portal, placed by the element that `anchor` returns. It may stay mounted
 * after `open` turns false, marked as closing.
 */
import { type ReactNode, useRef } from 'react';
import { useLastShown, usePresence } from '../motion/index.ts';
import { Portal } from './Portal.tsx';
import { type Placing, usePlace } from './place.ts';

interface TipProps extends Placing {
  open: boolean;
  anchor: () => Element | null;
  className?: string;
  children: ReactNode;
}

/** The one look of every tooltip. */
export function Tip({ open, anchor, className = '', children, ...placing }: TipProps) {
  const box = useRef<HTMLDivElement>(null);
  const { mounted, closing } = usePresence(open);
  const content = useLastShown(open, children);
  // What the caller passes comes last and replaces these defaults, even where it is undefined.
  usePlace(mounted, anchor, box, { side: 'top', align: 'center', gap: 8, ...placing });

  // Has to follow the hooks, which React needs in the same order at each render.
  if (!mounted) return null;
  return (
    <Portal>
      <div
        ref={box}
        role="tooltip"
        className={`ui-tip ui-leave ${className}`.trim()}
        data-closing={closing || undefined}
      >
        {content}
      </div>
    </Portal>
  );
}
