/*
 * Draws one notice as a list item: a large button with sign, title, text and age, two small tools
 * beside it, and a folding part with the choices for its kind. It keeps no state of its own.
 * Whether the choices are open comes in as `choosing`, and presses go back through the callbacks,
 * so the list above decides what is read, dismissed or unfolded.
 */
import { Bell, ChartColumn, type LucideIcon, Settings2, TriangleAlert, X } from 'lucide-react';
import type { NoticeCategory, NotificationEntry } from '#shared/contract/notifications.ts';
import { t } from '../../i18n/index.ts';
import { timeAgo } from '../../i18n/times.ts';
import { CHART_COLORS } from '../../theme/tokens.ts';
import { IconButton } from '../controls/index.ts';
import { Collapse } from '../motion/index.ts';
import { KindChoices, type NoticePrefs } from './KindChoices.tsx';

const SIGNS: Record<NoticeCategory, [Sign: LucideIcon, color: string]> = {
  analytics: [ChartColumn, CHART_COLORS[1]],
  alert: [TriangleAlert, 'var(--danger)'],
  system: [Bell, 'var(--text-4)'],
};

const MINUTE = 60_000;

interface NoticeRowProps {
  row: NotificationEntry;
  prefs: NoticePrefs;
  choosing: boolean;
  onPress: () => void;
  onDismiss: () => void;
  onChoose: () => void;
  /**
   * Left out where no settings page can be reached. A row without a kind then has no settings
   * button.
   */
  onMore?: () => void;
}

export function NoticeRow({ row, prefs, choosing, onPress, onDismiss, onChoose, onMore }: NoticeRowProps) {
  const { category, kind, title, body, lastAt, readAt, repeatCount } = row;
  // A notice 59,999 ms old is still "just now"; at 60,000 ms `timeAgo` takes over. A `lastAt`
  // ahead of this clock gives a negative difference and reads "just now" too.
  const ago = Date.now() - lastAt < MINUTE ? t('just now') : timeAgo(lastAt);
  // A category that the table lacks is drawn like a system notice, as destructuring undefined
  // would throw.
  const [Sign, color] = SIGNS[category] ?? SIGNS.system;
  const choose = kind ? t('Choose how you get notices like this') : t('Notification settings');
  return (
    <li className="notice" data-unread={!readAt || undefined}>
      <button type="button" className="notice-main" onClick={onPress}>
        <Sign size={16} color={color} aria-hidden="true" />
        <span className="notice-text">
          <span className="notice-title">
            {title}
            {!readAt && <span className="notice-dot" role="img" aria-label={t('Unread')} />}
          </span>
          {body && <span>{body}</span>}
          <time className="notice-age" dateTime={new Date(lastAt).toISOString()}>
            {repeatCount > 1 ? t('{count} times, last {ago}', { count: repeatCount, ago }) : ago}
          </time>
        </span>
      </button>
      <span className="notice-tools">
        {(kind || onMore) && (
          <IconButton
            small
            icon={Settings2}
            title={choose}
            aria-expanded={kind ? choosing : undefined}
            onClick={kind ? onChoose : onMore}
          />
        )}
        <IconButton small icon={X} title={t('Dismiss')} onClick={onDismiss} />
      </span>
      {kind && (
        <Collapse show={choosing}>
          <KindChoices kind={kind} prefs={prefs} onMore={onMore} />
        </Collapse>
      )}
    </li>
  );
}
