import type { ReactNode } from 'react';

interface SwapLabelProps {
  labels: readonly ReactNode[];
  active?: number;
  className?: string;
}

/** One of several labels, cross-fading on a change and as wide as the widest, so that nothing beside it moves. */
export function SwapLabel({ labels, active = 0, className = '' }: SwapLabelProps) {
  return (
    <span className={`ui-swap-label ${className}`.trim()}>
      {labels.map((label, index) => (
        <span key={index} data-on={index === active || undefined} aria-hidden={index !== active || undefined}>
          {label}
        </span>
      ))}
    </span>
  );
}
