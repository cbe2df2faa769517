import { Gift } from 'lucide-react';
import { t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { Panel } from './Panel.tsx';
import { Person } from './Person.tsx';
import { Medal, RisingCount } from './Podium.tsx';

const worth = (platform: string, value: number) =>
  platform === 'tiktok'
    ? tp(value, '{count} diamond', '{count} diamonds')
    : tp(value, '{count} sub', '{count} subs');

/** Who gave most in the last half hour, on TikTok, Twitch and Kick. */
export function TopGifters() {
  const { topGifts } = useLive('tiktokStats');
  return (
    <Panel name="topGifters" icon={Gift} title={t('Top Gifters')}>
      {topGifts.length === 0 && <p>{t('No gifts yet.')}</p>}
      {topGifts.slice(0, 3).map(({ user, platform, value, count, avatarUrl }, place) => (
        <Person
          key={`${platform} ${user}`}
          user={user}
          avatarUrl={avatarUrl}
          size={28}
          platform={platform}
          before={<Medal place={place} />}
        >
          <RisingCount
            value={value}
            sign={<Gift size={12} aria-hidden="true" />}
            title={`${tp(count, '{count} gift', '{count} gifts')}: ${worth(platform, value)}`}
          />
        </Person>
      ))}
    </Panel>
  );
}
