import type { ComponentType, CSSProperties, ReactNode } from 'react';

// One thing has one name in every control: `hint` opens from an info icon, `hintInline` stands written out,
// `ariaLabel` is the name that a screen reader says, `title` the tooltip. Controls hold no setting: they take `value`
// or `checked` and report.

export type Icon = ComponentType<{ size?: number | string; className?: string; style?: CSSProperties }>;
export type Side = 'top' | 'right' | 'bottom' | 'left';
export type Align = 'start' | 'center' | 'end';

export interface Styled {
  className?: string;
  style?: CSSProperties;
}

export interface Hints {
  hint?: ReactNode;
  hintInline?: ReactNode;
}

export type PillTone = 'success' | 'warning' | 'danger' | 'accent' | 'neutral' | 'live';

export interface DockSwitchProps {
  value: unknown;
  onChange: (on: boolean) => void;
  ariaLabel?: string;
}

export interface TagResult {
  id?: string;
  name: string;
  /** Address of its picture. */
  art?: string;
  /** What tells it from others of its name. */
  note?: string;
}

/** What a typed key and a pressed stepper both report. */
export interface NumberChange {
  target: { value: string; valueAsNumber: number };
  currentTarget: { value: string };
}
