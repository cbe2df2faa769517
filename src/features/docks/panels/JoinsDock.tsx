import { useSyncExternalStore } from 'react';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import type { DockLists } from '../lists.ts';

/** How many have come into the TikTok live, and who did last. */
export function JoinsDock({ lists: { joins } }: { lists: DockLists }) {
  const { total, newest } = useSyncExternalStore(joins.subscribe, joins.shown);
  return (
    <>
      <p className="dock-total">
        <strong>{formatNumber(total)}</strong> {tp(total, 'join this session', 'total joins this session')}
      </p>
      {newest.length === 0 && (
        <p className="sd-hint">{t('No joins yet. TikTok viewers appear here as they enter the live.')}</p>
      )}
      <ul>
        {newest.map(({ id, user }) => (
          <li key={id} className="dock-event">
            <bdi translate="no">{user || t('anon')}</bdi>
            <span className="sd-hint">{t('joined')}</span>
          </li>
        ))}
      </ul>
    </>
  );
}
