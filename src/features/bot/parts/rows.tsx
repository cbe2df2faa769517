/*
 * Lays out the settings rows of the bot's pages. The number and switch rows hand their control to
 * BotRow as its child and pass the label, hint and description through, so a change to the layout
 * there reaches them too.
 */
import './parts.css';
import type { ReactNode } from 'react';
import { InfoTip, NumberBox, Switch, useLabel } from '../../../components/controls/index.ts';

interface BotRowProps {
  label: ReactNode;
  /**
   * Tucked into the tip beside the label, whereas the description stays in sight under the
   * control.
   */
  hint?: ReactNode;
  description?: ReactNode;
  /** Takes all the width that there is. */
  wide?: boolean;
  children: ReactNode;
}

/** A label beside its control, as on all pages of the bot. */
export function BotRow({ label: text, hint, description, wide, children }: BotRowProps) {
  // Render the control that comes back, not children: useLabel takes both so that it can tie them
  // together.
  const { label, control } = useLabel(text, { className: 'bot-label' }, children);
  return (
    <div className="bot-row" data-wide={wide || undefined}>
      <span className="sd-with-tip">
        {label}
        <InfoTip text={hint} />
      </span>
      <div>
        {control}
        {description && <p className="sd-hint">{description}</p>}
      </div>
    </div>
  );
}

/**
 * Leaves out children and wide, which a caller therefore can't set on a number row.
 */
interface NumberRowProps extends Omit<BotRowProps, 'children' | 'wide'> {
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
  step?: number;
  disabled?: boolean;
}

/**
 * Settings get whole numbers whatever the step: 2.4 is passed on as 2, and 2.5 as 3.
 */
export const NumberRow = ({ value, onChange, min, max, step, disabled, ...row }: NumberRowProps) => (
  <BotRow {...row}>
    <NumberBox
      deferred
      value={value}
      min={min}
      max={max}
      step={step}
      disabled={disabled}
      onChange={({ target }) => onChange(Math.round(target.valueAsNumber))}
    />
  </BotRow>
);

interface SwitchLineProps extends Omit<BotRowProps, 'children' | 'wide'> {
  checked: boolean;
  disabled?: boolean;
  onChange: (on: boolean) => void;
}

export const SwitchLine = ({ checked, disabled, onChange, ...row }: SwitchLineProps) => (
  <BotRow {...row}>
    <Switch checked={checked} disabled={disabled} onChange={onChange} />
  </BotRow>
);
