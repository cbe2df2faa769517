import { Check, type LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';

interface Choice<Value extends string> {
  value: Value;
  icon?: LucideIcon;
  title: string;
  badge?: ReactNode;
  /** In the accent's colour. */
  tag?: string;
  note?: ReactNode;
}

interface PickListProps<Value extends string> {
  label: string;
  /** Null while nothing has been picked. */
  value: Value | null;
  choices: readonly Choice<Value>[];
  onPick: (value: Value) => void;
  disabled?: boolean;
  /** In columns of at least this width. */
  column?: number;
}

/** One of a few ways, below one another: each takes a sentence or two. `ChoiceCards` stand side by side. */
export function PickList<Value extends string>({
  label,
  value,
  choices,
  onPick,
  disabled,
  column = 10_000,
}: PickListProps<Value>) {
  const group = useId();
  return (
    <fieldset
      className="sd-picks"
      aria-label={label}
      disabled={disabled}
      style={{ '--column': `${column}px` }}
    >
      {choices.map(({ value: own, icon: Icon, title, badge, tag, note }) => (
        <label key={own}>
          <input type="radio" name={group} checked={own === value} onChange={() => onPick(own)} />
          {Icon ? <Icon size={20} aria-hidden="true" /> : <i aria-hidden="true" />}
          <span>
            <span className="sd-pick-title">
              <b>{title}</b>
              {badge}
            </span>
            {tag && <span className="sd-pick-tag">{tag}</span>}
            {note && <span className="sd-hint">{note}</span>}
          </span>
          {Icon && <Check className="sd-pick-sign" size={16} aria-hidden="true" />}
        </label>
      ))}
    </fieldset>
  );
}
