/*
 * Shows the first three entries of `topGifts` as a podium, in the order in which the live data has
 * them. The number in a row is the value of the gifts, and it beats when it rises; how many gifts
 * there were stands in its tooltip.
 */
import { Gift } from 'lucide-react';
import { giverName } from '#shared/giverName.ts';
import { hasMembers } from '#shared/platforms/list.ts';
import { keyed } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { Panel } from './Panel.tsx';
import { Person } from './Person.tsx';
import { Medal, RisingCount } from './Podium.tsx';

/**
 * The end of the tooltip, with its colon, so that an empty string leaves only the count of gifts.
 */
function worth(platform: string, value: number) {
  // Memberships, Super Chats and Jewels weigh together there.
  if (hasMembers(platform)) return '';
  // A value of 5 with 3 gifts reads "3 gifts: 5 diamonds" for TikTok, and "3 gifts: 5 subs" for
  // the others that get here.
  const amount =
    platform === 'tiktok'
      ? tp(value, '{count} diamond', '{count} diamonds')
      : tp(value, '{count} sub', '{count} subs');
  return `: ${amount}`;
}

/** Who gave most in the last half hour. */
export function TopGifters() {
  const { topGifts } = useLive('tiktokStats');
  // The platform is part of the key, since one name can give on two of them. A stable key also
  // lets a row keep its last value when it changes place, so a swap alone doesn't beat.
  const shown = keyed(topGifts.slice(0, 3), ({ platform, user }) => `${platform} ${user}`);
  return (
    <Panel name="topGifters" icon={Gift} title={t('Top Gifters')}>
      {topGifts.length === 0 && <p>{t('No gifts yet.')}</p>}
      {shown.map(([key, { user, platform, value, count, avatarUrl }], place) => (
        <Person
          key={key}
          user={giverName(user, t)}
          avatarUrl={avatarUrl}
          size={28}
          platform={platform}
          before={<Medal place={place} />}
        >
          <RisingCount
            value={value}
            sign={<Gift size={12} aria-hidden="true" />}
            title={tp(count, '{count} gift', '{count} gifts') + worth(platform, value)}
          />
        </Person>
      ))}
    </Panel>
  );
}
