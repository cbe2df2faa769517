import { CircleAlert, CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react';
import { msg, t } from '../../i18n/index.ts';
import type {
  ConnectionStatePillProps,
  DockNoteProps,
  DockNoteTone,
  NoticeProps,
  NoticeTone,
  PillTone,
  StatusPillProps,
} from './props.ts';
import { hasText } from './tips.tsx';

const SIGNS: Record<NoticeTone, LucideIcon> = {
  info: Info,
  success: CircleCheck,
  warning: TriangleAlert,
  danger: CircleAlert,
  attention: CircleAlert,
};
const DOCK_TONES: readonly string[] = [
  'neutral',
  'success',
  'warning',
  'danger',
  'attention',
] satisfies DockNoteTone[];
const PILL_TONES: readonly string[] = [
  'success',
  'warning',
  'danger',
  'accent',
  'neutral',
  'live',
] satisfies PillTone[];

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

export const DockNote = ({ tone = 'neutral', style, children }: DockNoteProps) => (
  <div className="sd-dock-note" data-tone={DOCK_TONES.includes(tone) ? tone : 'neutral'} style={style}>
    {children}
  </div>
);

export function StatusPill({
  tone = 'neutral',
  size = 'sm',
  dot = true,
  icon: Icon,
  title,
  children,
}: StatusPillProps) {
  return (
    <span
      className="sd-pill"
      data-tone={PILL_TONES.includes(tone) ? tone : 'neutral'}
      data-size={size}
      title={title}
    >
      {Icon ? <Icon size={size === 'lg' ? 14 : 11} /> : dot && <span className="sd-pill-dot" />}
      {children}
    </span>
  );
}

const CONNECTION: Record<string, [PillTone, string]> = {
  connected: ['success', msg('Connected')],
  connecting: ['warning', msg('Connecting…')],
  error: ['danger', msg('Error')],
  idle: ['neutral', msg('Off')],
  paused: ['warning', msg('Paused')],
  live: ['live', msg('Live')],
};

export function ConnectionStatePill({ state, label }: ConnectionStatePillProps) {
  const [tone, text] = CONNECTION[Object.hasOwn(CONNECTION, state) ? state : 'idle']!;
  return <StatusPill tone={tone}>{label ?? t(text)}</StatusPill>;
}
