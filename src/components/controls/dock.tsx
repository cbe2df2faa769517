/*
 * Draws a titled section in one of several sizes, chosen by two flags that can be combined.
 * `inset` picks the sunken card and the lower heading level, `dense` the tightest padding, and
 * either one shrinks the heading.
 */
import type { CSSProperties, ReactNode } from 'react';
import { TEXT_TONES } from '../../theme/tokens.ts';
import { HintTip, hasText } from './tips.tsx';

// The compact look of the chat windows, VR and docks pages.

const DOCK_CARD_STYLE: CSSProperties = {
  background: 'var(--well)',
  boxShadow: 'inset 0 0 0 1px rgba(255, 255, 255, 0.07)',
  border: 'none',
  borderRadius: 14,
};

const DOCK_TITLE_STYLE: CSSProperties = {
  fontSize: 15,
  fontWeight: 500,
  color: TEXT_TONES.t1,
  letterSpacing: '-0.01em',
};

interface DockSectionProps {
  title?: ReactNode;
  hint?: ReactNode;
  action?: ReactNode;
  inset?: boolean;
  dense?: boolean;
  children?: ReactNode;
}

export function DockSection({ title, hint, action, inset, dense, children }: DockSectionProps) {
  const small = inset || dense;
  // `dense` wins over `inset`: both together give 12, `inset` alone 14, neither 16.
  const padding = dense ? 12 : inset ? 14 : 16;
  // An inset section ranks one heading level lower, whatever its size.
  const Heading = inset ? 'h3' : 'h2';
  // The header appears for a title or an action; a hint alone doesn't bring it up.
  return (
    <section
      className={`sd-dock-section ${inset ? '' : 'ui-card'}`.trim()}
      style={inset ? { ...DOCK_CARD_STYLE, padding } : { padding, borderRadius: dense ? 18 : undefined }}
    >
      {(hasText(title) || hasText(action)) && (
        <header className="sd-dock-head" style={{ marginBottom: small ? 8 : 10 }}>
          <Heading style={{ ...DOCK_TITLE_STYLE, fontSize: small ? 13 : 15 }}>{title}</Heading>
          <HintTip hint={hint} />
          {hasText(action) && <div className="sd-dock-action">{action}</div>}
        </header>
      )}
      <div className="sd-dock-body">{children}</div>
    </section>
  );
}
