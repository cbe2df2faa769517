import './filled.css';
import type { ReactNode } from 'react';
import { inkOn, isOpaqueHex } from '../../components/controls/colors.ts';

interface FilledProps {
  /** How much of the bar is filled, from 0 to 100. */
  percent: number;
  color: string;
  /** Of the words, where nothing is filled. */
  textColor: string;
  children: ReactNode;
}

/** The words of a bar, and what fills up under them. Where they would be lost on it, they have another colour. */
export function Filled({ percent, color, textColor, children }: FilledProps) {
  const ink = isOpaqueHex(color) ? inkOn(color, textColor) : textColor;
  const hasOwnInk = ink !== textColor;
  return (
    <>
      {/* Moved and not resized, which needs no new picture for each step. */}
      <span
        className="bar-fill"
        data-inked={hasOwnInk || undefined}
        style={{ '--fill': color, '--filled': `${Math.min(100, percent) - 100}%` }}
      >
        {hasOwnInk && (
          // The same words once more: they stand still, and are seen where the fill is.
          <span className="bar-words" aria-hidden="true" style={{ '--ink': ink, color: ink }}>
            {children}
          </span>
        )}
      </span>
      <span className="bar-words">{children}</span>
    </>
  );
}
