/*
 * Draws on/off controls: a bare switch, a labelled row, a pill and checkboxes. None of them keeps
 * the value itself: they show `checked` and hand the wanted value to `onChange`, so nothing moves
 * until the caller passes a new `checked`. The switch and the pill share SwitchKnob for their
 * look, which is hidden from screen readers, so the button around it has to carry the state. They
 * also share useSeen, which holds on to what was shown when the press began. Checkbox and Tick
 * rest on the browser's own input instead.
 */
import { Check } from 'lucide-react';
import { type InputHTMLAttributes, type ReactNode, useId, useRef } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { FieldLabelContext, useControlName } from './fieldLabel.tsx';
import { PlatformIcon } from './PlatformIcon.tsx';
import type { DockSwitchProps, Hints } from './props.ts';
import { hasText, InfoTip } from './tips.tsx';

const MARK = { md: 10, sm: 7 };

interface SwitchKnobProps {
  checked: boolean;
  /**
   * Wins over `checked`: while it is true, the track isn't marked as on.
   */
  loading?: boolean;
  size?: 'sm' | 'md';
}

/** The drawn part of every switch. */
export function SwitchKnob({ checked, loading = false, size }: SwitchKnobProps) {
  // Without a size the knob is drawn as `md`, so the lookup in MARK finds an entry.
  const known = size === 'sm' ? 'sm' : 'md';
  return (
    <span
      className="sd-switch-track"
      data-size={known}
      data-on={(checked && !loading) || undefined}
      data-loading={loading || undefined}
      aria-hidden="true"
    >
      <span className="sd-switch-knob">
        <Check className="sd-switch-check" size={MARK[known]} strokeWidth={4} />
      </span>
    </span>
  );
}

interface SwitchIndicatorProps {
  checked: boolean;
  className?: string;
  size?: 'sm' | 'md';
}

/** A switch's look inside a control that is pressed as a whole. */
export const SwitchIndicator = ({ checked, className, size }: SwitchIndicatorProps) => (
  <span className={className} aria-hidden="true">
    <SwitchKnob checked={checked} size={size} />
  </span>
);

/** A click does what the switch showed: the box that it leaves saves first, which may have turned the switch by then. */
function useSeen(checked: boolean, onChange: (checked: boolean) => void) {
  // What was shown when the pointer went down, or null when no pointer press came first, as with
  // the keyboard. A ref will do, since nothing drawn depends on it.
  const seen = useRef<boolean | null>(null);
  const forget = () => {
    seen.current = null;
  };
  return {
    onPointerDown() {
      seen.current = checked;
    },
    onPointerLeave: forget,
    onClick() {
      // Example: the switch shows off at pointer down, and a save turns it on before the click
      // arrives. `seen` is false, so true is reported, while `!checked` would report false and
      // undo it. It takes `??`, because a `seen` of false is a value to use, not a missing one.
      onChange(!(seen.current ?? checked));
      forget();
    },
  };
}

export interface SwitchProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  /**
   * A change is under way: the switch is announced as mixed and busy, and clicks do nothing.
   */
  loading?: boolean;
  title?: string;
  ariaLabel?: string;
}

export function Switch({
  checked,
  onChange,
  disabled = false,
  loading = false,
  title,
  ariaLabel,
  id,
}: SwitchProps & { id?: string }) {
  const name = useControlName(ariaLabel);
  // The button stays clickable while loading, so this check is what holds the change back.
  const press = useSeen(checked, next => !loading && onChange(next));
  return (
    <button
      id={id}
      type="button"
      role="switch"
      className="sd-switch"
      aria-checked={loading ? 'mixed' : checked}
      aria-busy={loading || undefined}
      disabled={disabled}
      // Not really disabled: the focus would be lost with every change that takes a moment.
      aria-disabled={loading || undefined}
      title={title}
      {...press}
      {...name}
    >
      <SwitchKnob checked={checked} loading={loading} />
    </button>
  );
}

interface SwitchRowProps extends Hints {
  label: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

/** Pressed anywhere, the row switches; for the keyboard and a screen reader there is the switch alone. */
export function SwitchRow({ label, checked, onChange, hint, hintInline, disabled = false }: SwitchRowProps) {
  // One id ties the row together: `htmlFor` makes a click on the label click the switch, and the
  // label's own id, passed through the context, lets the switch find its name.
  const id = useId();
  return (
    <div className="sd-switch-row" data-disabled={disabled || undefined}>
      <div className="sd-switch-row-text">
        <span className="sd-with-tip">
          <label id={`${id}label`} htmlFor={id}>
            {label}
          </label>
          <InfoTip text={hint} />
        </span>
        {hasText(hintInline) && <span className="sd-hint">{hintInline}</span>}
      </div>
      <FieldLabelContext value={`${id}label`}>
        <Switch id={id} checked={checked} onChange={onChange} disabled={disabled} />
      </FieldLabelContext>
    </div>
  );
}

/**
 * A missing value shows as off, and the first click then reports true.
 */
export const DockSwitch = ({ value, onChange, ariaLabel }: DockSwitchProps) => (
  <Switch checked={Boolean(value)} onChange={onChange} ariaLabel={ariaLabel} />
);

interface TogglePillProps {
  label: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Colour of the dot, where no platform logo takes its place. */
  color?: string;
  platform?: PlatformId;
  extra?: ReactNode;
  disabled?: boolean;
}

/**
 * The pill is a toggle button, with its state in `aria-pressed`. A platform's logo wins over a
 * colour's dot; with neither, the label comes first.
 */
export function TogglePill({ label, checked, onChange, color, platform, extra, disabled }: TogglePillProps) {
  const press = useSeen(checked, onChange);
  return (
    <button type="button" className="sd-toggle-pill" aria-pressed={checked} disabled={disabled} {...press}>
      {platform ? (
        <PlatformIcon platform={platform} size={16} isNamed />
      ) : (
        color && <span className="sd-toggle-dot" style={{ color }} />
      )}
      <span>{label}</span>
      {hasText(extra) && <span className="sd-toggle-extra">{extra}</span>}
      <SwitchIndicator checked={checked} size="sm" />
    </button>
  );
}

/** What a ticked box reports: the part of a change event that callers read. */
interface CheckedChange {
  target: { checked: boolean };
  currentTarget: { checked: boolean };
}

/**
 * `type` is left out because Checkbox sets it, and a handler may count on no more of the event
 * than CheckedChange holds.
 */
interface CheckboxProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'onChange' | 'type'> {
  checked: boolean;
  onChange: (change: CheckedChange) => void;
}

export function Checkbox({ className = '', ...rest }: CheckboxProps) {
  const name = useControlName(rest['aria-label']);
  // The order matters: the caller's props override the derived name, while `type` and the class
  // come last and can't be replaced.
  return <input {...name} {...rest} type="checkbox" className={`sd-checkbox ${className}`.trim()} />;
}

interface TickProps extends Pick<CheckboxProps, 'checked' | 'disabled'> {
  label: string;
  hint?: string;
  /**
   * Gets the bare boolean, which Tick takes out of the change event.
   */
  onChange: (checked: boolean) => void;
}

/** A checkbox with its name behind it. */
export function Tick({ label, hint, checked, disabled, onChange }: TickProps) {
  const id = useId();
  return (
    <label className="sd-tick" htmlFor={id} title={hint}>
      <Checkbox
        id={id}
        aria-label={label}
        checked={checked}
        disabled={disabled}
        onChange={({ target }) => onChange(target.checked)}
      />
      {label}
    </label>
  );
}
