/*
 * Tells how things stand, as a notice with a sign and room for an action, or as a small pill. Both
 * choose their look by a tone, which is put into `data-tone` for the stylesheet.
 * `ConnectionStatePill` turns a state into a tone and a text and leaves the drawing to
 * `StatusPill`.
 */
import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { msg, t } from '../../i18n/index.ts';
import type { Icon, PillTone } from './props.ts';
import { hasText } from './tips.tsx';

export type NoticeTone = 'info' | 'success' | 'warning' | 'danger' | 'attention';

/**
 * Also the list of tones that `Notice` accepts at run time, so a new tone needs its sign here.
 */
const SIGNS: Record<NoticeTone, LucideIcon> = {
  info: Info,
  success: CircleCheck,
  warning: TriangleAlert,
  danger: CircleAlert,
  attention: CircleAlert,
};

interface NoticeProps {
  tone?: NoticeTone;
  /** Replaces the tone's own sign; null shows none. */
  icon?: ReactNode;
  action?: ReactNode;
  stack?: boolean;
  /**
   * Unless given, warning and danger are an alert, which a screen reader reads out at once; the
   * others, attention too, are a status.
   */
  role?: 'status' | 'alert' | 'note';
  className?: string;
  children?: ReactNode;
}

export function Notice({ tone = 'info', icon, action, stack, role, className = '', children }: NoticeProps) {
  // Tones also come from answers of the app and from stored text.
  const known = Object.hasOwn(SIGNS, tone) ? tone : 'info';
  const Sign = SIGNS[known];
  return (
    <div
      className={`sd-notice ${className}`.trim()}
      data-tone={known}
      role={role ?? (known === 'warning' || known === 'danger' ? 'alert' : 'status')}
    >
      {icon === undefined ? <Sign size={14} aria-hidden="true" /> : icon}
      <div className={stack ? 'sd-notice-text stacked' : 'sd-notice-text'}>{children}</div>
      {hasText(action) && <div className="sd-notice-action">{action}</div>}
    </div>
  );
}

interface NoticeButtonProps extends Omit<ComponentProps<'button'>, 'type' | 'className'> {
  /** The one thing to do about it. */
  isMain?: boolean;
}

/** What a notice offers to press. */
export const NoticeButton = ({ isMain, ...button }: NoticeButtonProps) => (
  <button type="button" className={`${isMain ? 'ui-btn' : 'ui-btn-secondary'} ui-btn-sm`} {...button} />
);

export interface StatusPillProps {
  tone?: PillTone;
  size?: 'sm' | 'lg';
  /**
   * Counts only where there is no icon, which takes its place.
   */
  dot?: boolean;
  icon?: Icon;
  title?: string;
  children?: ReactNode;
}

export function StatusPill({ tone, size = 'sm', dot = true, icon: Icon, title, children }: StatusPillProps) {
  return (
    <span className="sd-pill" data-tone={tone} data-size={size} title={title}>
      {Icon ? <Icon size={size === 'lg' ? 14 : 11} /> : dot && <span className="sd-pill-dot" />}
      {children}
    </span>
  );
}

/**
 * Keeps the untranslated texts; `t` is applied as a pill is drawn. The `idle` entry has to stay,
 * since unknown states fall back to it.
 */
const CONNECTION: Record<string, [PillTone, string]> = {
  connected: ['success', msg('Connected')],
  connecting: ['warning', msg('Connecting…')],
  error: ['danger', msg('Error')],
  idle: ['neutral', msg('Off')],
  paused: ['warning', msg('Paused')],
  live: ['live', msg('Live')],
};

interface ConnectionStatePillProps {
  /** A connection state; one without a look of its own reads as off. */
  state: string;
  /**
   * Takes the place of the state's text, while the tone still follows the state.
   */
  label?: ReactNode;
}

export function ConnectionStatePill({ state, label }: ConnectionStatePillProps) {
  // Own keys only: a state called "toString" would otherwise find an inherited function instead of
  // a pair.
  const [tone, text] = CONNECTION[Object.hasOwn(CONNECTION, state) ? state : 'idle']!;
  return <StatusPill tone={tone}>{label ?? t(text)}</StatusPill>;
}
