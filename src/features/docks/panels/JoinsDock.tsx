/*
 * Shows a running total and the latest joins, both from the one live value 'tiktokStats'. The hint
 * depends on the list alone, so it can stand under a total above zero. Rows keep the order they
 * arrive in, and their key joins time and user, so somebody who enters twice at different times
 * has two rows.
 */
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';

/** How many have come into the TikTok live, and who did last. */
export function JoinsDock() {
  const { totalJoins: total, recentJoins } = useLive('tiktokStats');
  return (
    <>
      <p className="dock-total">
        <strong>{formatNumber(total)}</strong> {tp(total, 'join this session', 'total joins this session')}
      </p>
      {recentJoins.length === 0 && (
        <p className="sd-hint">{t('No joins yet. TikTok viewers appear here as they enter the live.')}</p>
      )}
      <ul>
        {recentJoins.map(({ user, joinedAt }) => (
          <li key={`${joinedAt} ${user}`} className="dock-event">
            <bdi translate="no">{user || t('anon')}</bdi>
            <span className="sd-hint">{t('joined')}</span>
          </li>
        ))}
      </ul>
    </>
  );
}
