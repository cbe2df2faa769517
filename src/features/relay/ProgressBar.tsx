/*
 * Draws a labelled bar that screen readers can follow too.
 */
import './relay.css';
import { clamp } from '#shared/settings/rules.ts';

/** How far something is, from 0 to 1. */
export function ProgressBar({ value, label }: { value: number; label: string }) {
  // Clamped before rounding, so width and announced value stay within 0 to 100: 0.456 gives 46,
  // 1.2 gives 100.
  const percent = Math.round(clamp(value, 0, 1) * 100);
  return (
    <div
      className="relay-progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
    >
      <span style={{ width: `${percent}%` }} />
    </div>
  );
}
