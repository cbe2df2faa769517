import type { ChangeEvent, ComponentType, CSSProperties, InputHTMLAttributes, ReactNode } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';

// The kit's property names, in one place so that one thing has one name in every control:
// `hint` opens from an info icon, `hintInline` stands written out, `ariaLabel` is the name that a screen
// reader says, `title` the tooltip. Controls hold no setting: they take `value` or `checked` and report.

export type Icon = ComponentType<{ size?: number | string; className?: string; style?: CSSProperties }>;
export type Side = 'top' | 'right' | 'bottom' | 'left';
export type Align = 'start' | 'center' | 'end';

interface Styled {
  className?: string;
  style?: CSSProperties;
}

interface Hints {
  hint?: ReactNode;
  hintInline?: ReactNode;
}

// Layout

export interface SectionCardProps extends Hints {
  title?: ReactNode;
  /** At the end of the title's line. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export interface CollapsibleCardProps extends Hints {
  title: ReactNode;
  /** The card's state in a few words, beside the title. */
  summary?: ReactNode;
  defaultOpen?: boolean;
  children?: ReactNode;
}

export interface FieldProps extends Hints {
  label: ReactNode;
  children?: ReactNode;
}

export interface FieldColumnProps {
  label: ReactNode;
  /** Pixels that the column grows and shrinks from. */
  basis?: number;
  fixed?: boolean;
  children?: ReactNode;
}

export interface InlineFieldProps {
  label: ReactNode;
  title?: string;
  className?: string;
  children?: ReactNode;
}

export interface EditToggleProps {
  open: boolean;
  title?: string;
  onClick: () => void;
}

export interface MutedTextProps {
  center?: boolean;
  className?: string;
  children?: ReactNode;
}

export interface AutoGridProps {
  minColWidth?: number;
  children?: ReactNode;
}

export interface DockRowProps extends Hints {
  label: ReactNode;
  children?: ReactNode;
}

export interface DockSwitchRowProps {
  label: ReactNode;
  description?: ReactNode;
  hint?: ReactNode;
  value: unknown;
  onChange: (on: boolean) => void;
}

export interface DockSectionProps {
  title?: ReactNode;
  hint?: ReactNode;
  action?: ReactNode;
  inset?: boolean;
  dense?: boolean;
  children?: ReactNode;
}

// Notes, pills and tips

export type NoticeTone = 'info' | 'success' | 'warning' | 'danger' | 'attention';
export interface NoticeProps {
  tone?: NoticeTone;
  /** Replaces the tone's own sign; null shows none. */
  icon?: ReactNode;
  action?: ReactNode;
  stack?: boolean;
  role?: 'status' | 'alert' | 'note';
  className?: string;
  children?: ReactNode;
}

export type DockNoteTone = 'neutral' | 'success' | 'warning' | 'danger' | 'attention';
export interface DockNoteProps {
  tone?: DockNoteTone;
  style?: CSSProperties;
  children?: ReactNode;
}

export type PillTone = 'success' | 'warning' | 'danger' | 'accent' | 'neutral' | 'live';
export interface StatusPillProps {
  tone?: PillTone;
  size?: 'sm' | 'lg';
  dot?: boolean;
  icon?: Icon;
  title?: string;
  children?: ReactNode;
}

export interface ConnectionStatePillProps {
  /** A connection state; one without a look of its own reads as off. */
  state: string;
  label?: ReactNode;
}

export interface InfoTipProps {
  text: ReactNode;
  ariaLabel?: string;
  side?: Side;
  align?: Align;
}

export interface HoverTipProps {
  side?: Side;
  align?: Align;
  children?: ReactNode;
}

export interface HintTipProps {
  hint?: ReactNode;
}

export interface PlatformIconProps {
  platform: PlatformId | (string & {});
  size?: number;
  /** The platform's name stands beside it: a screen reader would say it twice. */
  isNamed?: boolean;
  className?: string;
}

// Choices

export interface SwitchKnobProps {
  checked: boolean;
  loading?: boolean;
  size?: 'sm' | 'md';
}

export interface SwitchProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  loading?: boolean;
  title?: string;
  ariaLabel?: string;
}

export interface SwitchIndicatorProps {
  checked: boolean;
  className?: string;
  size?: 'sm' | 'md';
}

export interface SwitchRowProps extends Hints {
  label: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

export interface DockSwitchProps {
  value: unknown;
  onChange: (on: boolean) => void;
  ariaLabel?: string;
}

export interface TogglePillProps {
  label: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Colour of the dot, where no platform logo takes its place. */
  color?: string;
  platform?: PlatformId;
  extra?: ReactNode;
  disabled?: boolean;
}

/** What a ticked box reports: the part of a change event that callers read. */
export interface CheckedChange {
  target: { checked: boolean };
  currentTarget: { checked: boolean };
}
export interface CheckboxProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'onChange' | 'type'> {
  checked: boolean;
  onChange: (change: CheckedChange) => void;
}

export interface TickProps extends Pick<CheckboxProps, 'checked' | 'disabled'> {
  label: string;
  hint?: string;
  onChange: (checked: boolean) => void;
}

export interface SegmentedOption<Value extends string> {
  value: Value;
  label: ReactNode;
  icon?: Icon;
}
export interface SegmentedControlProps<Value extends string> {
  value: Value | null | undefined;
  options: readonly SegmentedOption<Value>[];
  onChange: (value: Value) => void;
  /** Keeps every choice in one row of equal widths, however narrow. */
  oneRow?: boolean;
  disabled?: boolean;
  ariaLabel?: string;
}

export interface SelectOption<Value extends string | number> {
  value: Value;
  label: ReactNode;
  hint?: ReactNode;
  icon?: ReactNode;
  disabled?: boolean;
}
export interface SelectMenuProps<Value extends string | number> extends Styled {
  /** Compared as text, so a stored number finds its option. */
  value: string | number | null | undefined;
  options?: readonly SelectOption<Value>[];
  onChange: (value: Value) => void;
  placeholder?: string;
  disabled?: boolean;
  size?: 'sm' | 'md';
  align?: 'left' | 'right';
  ariaLabel?: string;
}
export type DockSelectProps<Value extends string | number> = Pick<
  SelectMenuProps<Value>,
  'value' | 'options' | 'onChange' | 'placeholder' | 'disabled' | 'ariaLabel'
>;

export interface PlatformTogglePillsProps {
  /** By platform; only true is on. */
  value: Readonly<Partial<Record<string, boolean>>> | null | undefined;
  /** In the order to show. */
  keys: readonly PlatformId[];
  /** The flipped platform alone, to be laid over the caller's own record. */
  onChange: (patch: Record<string, boolean>) => void;
  disabledKeys?: readonly string[];
}

export interface WeekdayPickerProps {
  /** Day numbers, 0 for Sunday; anything but a list is no day. */
  value: unknown;
  onChange: (days: number[]) => void;
  disabled?: boolean;
}

export interface TagResult {
  id?: string;
  name: string;
  /** Address of its picture. */
  art?: string;
}
interface TagListShared {
  label?: string;
  hint?: ReactNode;
  value: unknown;
  placeholder?: string;
  suggestions?: readonly string[];
  addLabel?: string;
  emptyText?: string;
  search?: (text: string) => Promise<readonly TagResult[]>;
  /** Shown under the box after a search that failed. */
  failMessage?: string;
  /** 0 sets no limit, here and in `maxLength`. */
  maxItems?: number;
  maxLength?: number;
}
export type TagListInputProps = TagListShared &
  (
    | { format?: 'array'; onChange: (value: string[]) => void }
    | { format: 'string'; onChange: (value: string) => void }
  );

// Texts

interface SecretShared {
  /** Whether there is one: the setting as pages know it, mask included, does as well. */
  saved: boolean | string | null | undefined;
  /** While nothing is saved. */
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  autoFocus?: boolean;
}
export type SecretInputProps = SecretShared &
  (
    | {
        /** Given the whole new secret with Enter or when the box is left, and the empty text to clear the saved one. */
        onSave: (secret: string) => void;
      }
    // For a form with a button of its own, which holds what is typed.
    | { value: string; onChange: (text: string) => void }
  );

/** For a text that acts at once, such as an address to connect to: half of it is none. */
export interface SavedInputProps {
  value: string;
  /** Called when the box is left or Enter pressed, and only with another value. */
  onSave: (value: string) => void;
  /** What is saved of a typed text. */
  clean?: (typed: string) => string;
  placeholder?: string;
  type?: 'text' | 'password';
  translate?: 'no';
  ariaLabel?: string;
  className?: string;
}

export interface ComboInputProps {
  value: string;
  /** Every typed text as well as a chosen one. */
  onChange: (text: string) => void;
  options: readonly string[];
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  maxLength?: number;
}

/** A word in braces that is filled in later, such as `{user}`. */
export interface Token {
  tok: string;
  /** In English; the list translates it. */
  desc: string;
  /** Where it has a value; without a list everywhere. */
  platforms?: readonly string[];
  /** Only its beginning, which the streamer completes: `{var.` */
  partial?: boolean;
}
export interface TokenInputProps {
  value: string;
  onChange: (text: string) => void;
  /** In place of those that `TokenContext` hands down. */
  tokens?: readonly Token[];
  placeholder?: string;
  ariaLabel?: string;
  multiline?: boolean;
  rows?: number;
  disabled?: boolean;
  autoFocus?: boolean;
  maxLength?: number;
  className?: string;
}

// Numbers

/** What a typed key and a pressed stepper both report. */
export interface NumberChange {
  target: { value: string; valueAsNumber: number };
  currentTarget: { value: string };
}
export interface NumberBoxProps
  extends Omit<InputHTMLAttributes<HTMLInputElement>, 'value' | 'onChange' | 'type'> {
  value: string | number | null | undefined;
  /** Typed values come as typed, also outside the bounds: the caller decides about them. */
  onChange: (change: NumberChange) => void;
  /**
   * Reports once when the box is left, or at a stepper, and within the bounds. For a value that acts at once: the "5" on
   * the way to "500" is none.
   */
  deferred?: boolean;
}

export interface SliderFieldProps {
  value: number | null | undefined;
  onChange: (value: number) => void;
  min?: number;
  max?: number;
  step?: number;
  /** Reports once when the thumb is let go, instead of on every move. */
  deferred?: boolean;
  label?: ReactNode;
  suffix?: string;
  /** The larger size of the VR pages. */
  vr?: boolean;
  variant?: 'dock' | 'settings';
  /** Without the number box. */
  bare?: boolean;
  disabled?: boolean;
  ariaLabel?: string;
}
export type SettingsSliderProps = Pick<
  SliderFieldProps,
  'value' | 'onChange' | 'min' | 'max' | 'step' | 'suffix' | 'ariaLabel'
>;
export type DockSliderProps = Pick<
  SliderFieldProps,
  'value' | 'onChange' | 'min' | 'max' | 'step' | 'ariaLabel'
>;

export type DurationUnit = 'seconds' | 'minutes' | 'hours' | 'days';
export interface DurationInputProps {
  minutes: number;
  onChange: (minutes: number) => void;
  min?: number;
  max?: number;
  units?: readonly DurationUnit[];
}

export interface InlineInputProps {
  label: ReactNode;
  value: string | number | null | undefined;
  onChange: (change: NumberChange | ChangeEvent<HTMLInputElement>) => void;
  type?: 'text' | 'number' | 'password' | 'url' | 'email';
  placeholder?: string;
  title?: string;
  className?: string;
  inputClassName?: string;
  min?: number;
  max?: number;
  step?: number | 'any';
}

// Colours: "#rrggbb", or "#rrggbbaa" where an alpha is allowed

export interface Swatches {
  recent: readonly string[];
  saved: readonly string[];
  add: (color: string) => void;
  remove: (color: string) => void;
}

export interface ColorPickerProps extends Styled {
  value: string | null | undefined;
  onChange: (color: string) => void;
  fallback?: string;
  title?: string;
  /** 28 pixels, unless a class says otherwise. */
  size?: number;
}

export interface ColorFieldProps {
  value: string | null | undefined;
  /** Every typed text, half a colour included. */
  onChange: (text: string) => void;
  placeholder?: string;
  swatchClassName?: string;
}

export interface ColorInputProps {
  value: string | null | undefined;
  onChange: (color: string) => void;
  swatches?: readonly string[];
  ariaLabel?: string;
}
export type DockColorProps = Omit<ColorInputProps, 'swatches'>;

// Pickers and utilities

export interface ImagePickerProps {
  /** Address of the picture, usually its data; the empty text is no picture. */
  value: string | null | undefined;
  onChange: (address: string) => void;
}
export interface ImageButtonPickerProps extends ImagePickerProps {
  size?: number;
  title?: string;
}

export interface CopyButtonProps {
  /** A long text is better made when it is copied. */
  value: string | (() => string | Promise<string>);
  label?: string;
  title?: string;
  className?: string;
}
export interface DockCopyButtonProps {
  url: string;
}
export interface CopyableUrlProps {
  url: string;
  children?: ReactNode;
}

export interface ResetConfirmProps {
  label: string;
  onConfirm: () => void;
}
export interface ConfirmButtonProps {
  onConfirm: () => void;
  /** What the armed button shows; without it a bubble says what a second click does. */
  confirmContent?: ReactNode;
  confirmClassName?: string;
  confirmTitle?: string;
  /** How long it stays armed, in milliseconds. */
  window?: number;
  title?: string;
  ariaLabel?: string;
  disabled?: boolean;
  className?: string;
  children?: ReactNode;
}
export interface ResetDefaultsButtonProps {
  onReset: () => void;
  label?: string;
}
export interface TestModeButtonProps {
  settings: { productionMode?: boolean };
  update: (key: 'productionMode', value: boolean) => void;
  /** Request base of the app; with it, locking the tests also clears the test chat. */
  base?: string;
}
