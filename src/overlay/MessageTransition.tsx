import './rowMotion.css';
import { type CSSProperties, type ReactNode, useState } from 'react';

const SMOOTH = 'cubic-bezier(0.16, 1, 0.3, 1)';

interface MessageTransitionProps {
  /** Grows in; only the first value counts. */
  enabled?: boolean;
  duration?: number;
  easing?: string;
  /** Leaves. Whoever owns the list takes the row away afterwards. */
  exiting?: boolean;
  exitDuration?: number;
  exitShrink?: boolean;
  /** Its list makes room by itself: the row only appears and fades. */
  hasRoom?: boolean;
  /** Space below the row, which closes with it. */
  gap?: number;
  style?: CSSProperties;
  children: ReactNode;
}

/** Makes room for a row while it comes, and closes the room while it goes. */
export function MessageTransition({
  enabled = true,
  duration = 320,
  easing = SMOOTH,
  exiting = false,
  exitDuration = 320,
  exitShrink = true,
  hasRoom = false,
  gap = 0,
  style,
  children,
}: MessageTransitionProps) {
  const [enters] = useState(enabled);
  // It was taken off at once while chat rushed by, and would come back only to leave again.
  const [wasGone] = useState(exiting);
  if (wasGone && exiting) return null;

  const classes = [
    'row-motion',
    hasRoom && 'has-room',
    enters && 'enters',
    exiting && 'exits',
    exiting && exitShrink && 'shrinks',
  ];
  return (
    <div
      className={classes.filter(Boolean).join(' ')}
      style={{
        '--in': `${duration}ms`,
        '--out': `${exitDuration}ms`,
        '--curve': easing,
        marginBottom: exiting && !hasRoom ? 0 : gap,
        ...style,
      }}
    >
      <div className="row-track">
        <div className="row-content">{children}</div>
      </div>
    </div>
  );
}
