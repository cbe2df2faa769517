import { type CSSProperties, isValidElement, type ReactNode, useId } from 'react';
import { TEXT_TONES } from '../../theme/tokens.ts';
import { FieldLabelContext, onlyChild, useLabel } from './fieldLabel.tsx';
import type { DockSwitchProps, Hints } from './props.ts';
import { DockSwitch } from './switches.tsx';
import { HintTip, hasText } from './tips.tsx';

// The compact look of the chat windows, VR and docks pages.

export const DOCK_CARD_STYLE: CSSProperties = {
  background: 'var(--well)',
  boxShadow: 'inset 0 0 0 1px rgba(255, 255, 255, 0.07)',
  border: 'none',
  borderRadius: 14,
};

export const DOCK_INPUT_STYLE: CSSProperties = {
  background: 'var(--well)',
  border: '1px solid rgba(255, 255, 255, 0.09)',
  borderRadius: 12,
  color: TEXT_TONES.t1,
  fontSize: 13,
  height: 34,
  padding: '0 12px',
  outline: 'none',
};

export const DOCK_TITLE_STYLE: CSSProperties = {
  fontSize: 15,
  fontWeight: 500,
  color: TEXT_TONES.t1,
  letterSpacing: '-0.01em',
};

export const DOCK_LABEL_STYLE: CSSProperties = { fontSize: 12, fontWeight: 500, color: TEXT_TONES.t3 };

export const HINT_TEXT_STYLE: CSSProperties = { fontSize: 12, color: TEXT_TONES.t4, lineHeight: 1.45 };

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
  const padding = dense ? 12 : inset ? 14 : 16;
  const Heading = inset ? 'h3' : 'h2';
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

interface DockSwitchRowProps {
  label: ReactNode;
  description?: ReactNode;
  hint?: ReactNode;
  value: unknown;
  onChange: (on: boolean) => void;
}

export function DockSwitchRow({ label, description, hint, value, onChange }: DockSwitchRowProps) {
  const id = useId();
  return (
    <div className="sd-dock-switch-row">
      <div>
        <span className="sd-with-tip">
          <span id={id} className="sd-dock-switch-label">
            {label}
          </span>
          <HintTip hint={hint} />
        </span>
        {hasText(description) && <div style={HINT_TEXT_STYLE}>{description}</div>}
      </div>
      <FieldLabelContext value={id}>
        <DockSwitch value={value} onChange={onChange} />
      </FieldLabelContext>
    </div>
  );
}

interface DockRowProps extends Hints {
  label: ReactNode;
  children?: ReactNode;
}

/** A label beside its control; a switch alone gets a row with the switch at the end. */
export function DockRow({ label: text, hint, hintInline, children }: DockRowProps) {
  const { label, control } = useLabel(text, { style: DOCK_LABEL_STYLE }, children);
  const only = onlyChild(children);
  if (isValidElement<DockSwitchProps>(only) && only.type === DockSwitch) {
    const { value, onChange } = only.props;
    return (
      <DockSwitchRow label={text} description={hintInline} hint={hint} value={value} onChange={onChange} />
    );
  }
  return (
    <div className="sd-dock-row">
      <span className="sd-with-tip">
        {label}
        <HintTip hint={hint} />
      </span>
      <div>{control}</div>
      {hasText(hintInline) && (
        <div className="sd-dock-hint" style={HINT_TEXT_STYLE}>
          {hintInline}
        </div>
      )}
    </div>
  );
}
