import './filled.css';
import type { ReactNode } from 'react';
import { inkOn, isOpaqueHex } from '../../components/controls/colors.ts';

/** What the figures lie on. */
const CAPSULE = '#0b0b10';

interface FilledProps {
  /** How much of the bar is filled, from 0 to 100. */
  percent: number;
  color: string;
  /** Of the words, where nothing is filled. */
  textColor: string;
  /** In a dark capsule at the end of the bar, where the fill can't run through them. */
  figures: ReactNode;
  children: ReactNode;
}

/** The words of a bar, and what fills up under them. Where they would be lost on it, they have another colour. */
export function Filled({ percent, color, textColor, figures, children }: FilledProps) {
  const ink = isOpaqueHex(color) ? inkOn(color, textColor) : textColor;
  const hasOwnInk = ink !== textColor;
  const words = (
    <>
      {children}
      {figures && (
        <span className="bar-figures" style={{ color: inkOn(CAPSULE, textColor) }}>
          {figures}
        </span>
      )}
    </>
  );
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
          <span className="bar-words" aria-hidden="true" style={{ color: ink }}>
            {words}
          </span>
        )}
      </span>
      <span className="bar-words">{words}</span>
    </>
  );
}
