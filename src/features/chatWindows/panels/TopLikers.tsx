/*
 * Shows who sent the latest likes in a row of its own, and below it a podium of up to three
 * viewers by count. Both come from the same live statistics, but either can be there without the
 * other.
 */
import { Heart } from 'lucide-react';
import { keyed } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { useWindowSettings } from '../window/chatWindow.ts';
import { mostRows } from './column.ts';
import { Panel } from './Panel.tsx';
import { Person } from './Person.tsx';
import { BeatingSign, Medal, RisingCount } from './Podium.tsx';

/**
 * One element for all rows: React elements are never changed, so it can stand in several places.
 */
const heart = <Heart size={12} fill="#fb7185" color="#fb7185" aria-hidden="true" />;

/** Whose hearts came most often on TikTok, and who sent the last ones. */
export function TopLikers() {
  // `lastAt` goes into the text that the sign watches, so it beats again when the same viewer
  // sends more.
  const { top, recentLiker: last } = useLive('tiktokStats');
  const most = mostRows(useWindowSettings().settings);
  // The podium has three places at most, and fewer when the setting is lower: a maximum of 10
  // gives 3 rows, one of 2 gives 2.
  const shown = keyed(top.slice(0, Math.min(3, most)), ({ user }) => user);
  return (
    <Panel name="topLikers" icon={Heart} title={t('Top Likers')}>
      {top.length === 0 && !last && <p>{t('No likes yet.')}</p>}
      {last && (
        <Person
          user={last.user}
          avatarUrl={last.avatarUrl}
          size={24}
          before={<span className="panel-live">{t('LIVE [likes]')}</span>}
        >
          <BeatingSign of={`${last.user} ${last.lastAt}`}>{heart}</BeatingSign>
        </Person>
      )}
      {shown.map(([key, { user, avatarUrl, count }], place) => (
        <Person key={key} user={user} avatarUrl={avatarUrl} size={28} before={<Medal place={place} />}>
          <RisingCount value={count} sign={heart} />
        </Person>
      ))}
    </Panel>
  );
}
