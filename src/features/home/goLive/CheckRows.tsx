/*
 * Shows the checks before going live as a list, each with a mark for its state, and points out the
 * first one that needs attention. The rows arrive already judged, and their order decides which
 * comes first.
 */
import {
  Check,
  Circle,
  Globe,
  type LucideIcon,
  MessageSquareText,
  MonitorPlay,
  RadioTower,
  ShieldCheck,
} from 'lucide-react';
import { LogoMark } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import type { GoLiveCheck } from './checks.ts';

const CHECK_ICONS: Record<GoLiveCheck['id'], LucideIcon> = {
  internet: Globe,
  obs: MonitorPlay,
  platforms: RadioTower,
  chat: MessageSquareText,
  preflight: ShieldCheck,
};
const MOST_COUNTED = 99;

/**
 * The state goes before the count, so a row that is fine or waiting shows no number.
 */
function Mark({ row: { id, cls, count } }: { row: GoLiveCheck }) {
  if (cls === 'ok') return <Check size={15} strokeWidth={3} aria-hidden="true" />;
  if (cls === 'wait') return <LogoMark size={15} />;
  // A count of 0 falls through to the icon. 99 is shown as it is, 100 as "99+".
  if (count) return count > MOST_COUNTED ? `${MOST_COUNTED}+` : count;
  const Icon = CHECK_ICONS[id] ?? Circle;
  return <Icon size={15} aria-hidden="true" />;
}

/** Whether the stream has what it needs. The first that it lacks is the next step. */
export function CheckRows({ rows, isStarting }: { rows: readonly GoLiveCheck[]; isStarting: boolean }) {
  // "wait" and "ok" rows are passed over. While the stream is starting no row is marked, since
  // there is nothing to do next.
  const next = isStarting
    ? undefined
    : rows.find(({ cls }) => cls === 'todo' || cls === 'bad' || cls === 'warn');
  const title = isStarting ? t('Connecting') : t('Before you go live');
  return (
    <section className="golive-checks" aria-label={t('Before you go live')}>
      <h3>{title}</h3>
      <ul>
        {rows.map(row => (
          <li key={row.id} data-state={row.cls} data-next={row === next || undefined}>
            <span className="golive-mark">
              <Mark row={row} />
            </span>
            <span>
              <b>{row.label}</b>
              <span>{row.sub}</span>
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}
