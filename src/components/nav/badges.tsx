/*
 * Draws the small marks for news and unread counts, with the count's text on its own for use
 * elsewhere.
 */
import { t } from '../../i18n/index.ts';

export type NewsKind = 'new' | 'updated';

/** Marks a page that is new, or was made over. */
export const NewBadge = ({ kind }: { kind: NewsKind }) => (
  <span className="nav-new" data-kind={kind}>
    {kind === 'new' ? t('New [badge]') : t('Updated')}
  </span>
);

/**
 * 99 reads "99", and from 100 on it stays "99+".
 */
export const countText = (count: number) => (count > 99 ? '99+' : String(count));

export const CountBadge = ({ count, title }: { count: number; title?: string }) => (
  <span className="nav-count" title={title}>
    {countText(count)}
  </span>
);
