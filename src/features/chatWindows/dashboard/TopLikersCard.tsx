/*
 * Ranks up to five TikTok likers from the live stats. The rank is just the position in
 * `stats.top`, which isn't sorted here, so the list has to arrive with the highest count first.
 */
import { keyed } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { Face } from '../Face.tsx';
import { Card } from './Pill.tsx';

/** Whose hearts came most often on TikTok. */
export function TopLikersCard() {
  const top = useLive('tiktokStats', stats => stats.top);
  // Without likers the whole card goes, heading included.
  if (top.length === 0) return null;
  return (
    <Card title={t('Top likers (TikTok)')}>
      <ol className="dashboard-people">
        {keyed(top.slice(0, 5), ({ user }) => user).map(([key, { user, avatarUrl, count }], index) => (
          <li key={key}>
            <small>#{index + 1}</small>
            <Face user={user} src={avatarUrl} size={22} />
            <bdi translate="no">{user}</bdi>
            <b data-first={index === 0 || undefined}>{formatNumber(count)}</b>
          </li>
        ))}
      </ol>
    </Card>
  );
}
