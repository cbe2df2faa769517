/*
 * Renders exclusive choices as native radio inputs in a fieldset, so that disabling the fieldset
 * disables them together. It keeps no selection of its own: the parent passes the value, a click
 * reports through onPick, and the mark moves once the parent passes the new value back.
 */
import './pieces.css';
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';

export interface Choice<Value extends string> {
  /**
   * Doubles as the React key of its row, so no two choices of a list may share it.
   */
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

/** One of a few ways, each told in a sentence or two. */
export function PickList<Value extends string>({
  label,
  value,
  choices,
  onPick,
  disabled,
  column = 10_000,
}: PickListProps<Value>) {
  // The shared name is what makes the radios one group. It comes from useId because two lists with
  // the same name in one form would uncheck each other.
  const group = useId();
  return (
    <fieldset
      className="guide-choices"
      aria-label={label}
      disabled={disabled}
      style={{ '--column': `${column}px` }}
    >
      {choices.map(({ value: own, icon: Icon, title, badge, tag, note }) => (
        <label key={own}>
          <input type="radio" name={group} checked={own === value} onChange={() => onPick(own)} />
          {Icon ? <Icon size={20} aria-hidden="true" /> : <i aria-hidden="true" />}
          <span>
            <span className="guide-choice-title">
              <b>{title}</b>
              {badge}
            </span>
            {tag && <span className="guide-choice-tag">{tag}</span>}
            {note && <span className="sd-hint">{note}</span>}
          </span>
        </label>
      ))}
    </fieldset>
  );
}
