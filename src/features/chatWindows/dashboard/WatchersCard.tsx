/*
 * Shows who is watching, platform by platform. `WatchersCard` brings the stats of TikTok, Twitch,
 * Kick and the `UNLISTED` platforms into one `Audience` shape and drops those that have nothing to
 * show; `Viewers` then draws each of the rest. For TikTok, being connected counts as being live.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { countsViewers } from '#shared/platforms/list.ts';
import { keyed, PlatformIcon } from '../../../components/controls/index.ts';
import { SmoothSlot } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { Face } from '../Face.tsx';
import { UNLISTED } from '../unlisted.ts';
import { Card } from './Pill.tsx';

/**
 * How many names show before the list is opened. The button needs more than that: 5 viewers give
 * none, 6 do.
 */
const FIRST = 5;

interface Audience {
  platform: string;
  /**
   * When false, "Offline" takes the place of `count`, but the names are still listed.
   */
  live: boolean;
  /** How many there are. */
  count: string;
  /** Null where the platform never says who they are. */
  viewers: readonly { user: string; avatarUrl?: string | null }[] | null;
}

/**
 * Null and an empty list differ here: only the empty one brings up "No chat activity yet.", as
 * null means that names never come. For slicing and counting, both are an empty list.
 */
function Viewers({ platform, live, count, viewers: known }: Audience) {
  const viewers = known ?? [];
  // Held per platform. The card keys each `Viewers` by its platform, so an opened list stays open
  // when others come or go.
  const [isWhole, setWhole] = useState(false);
  const shown = keyed(isWhole ? viewers : viewers.slice(0, FIRST), ({ user }) => user);
  return (
    <div>
      <h3 className="dashboard-platform">
        <PlatformIcon platform={platform} size={14} isNamed />
        {platformDescriptor(platform).label}
        <small>{live ? count : t('Offline')}</small>
      </h3>
      {known?.length === 0 && <p>{t('No chat activity yet.')}</p>}
      <SmoothSlot>
        <ul className="dashboard-people" data-whole={isWhole || undefined}>
          {shown.map(([key, { user, avatarUrl }]) => (
            <li key={key}>
              <Face user={user} src={avatarUrl} size={22} />
              <bdi translate="no">{user}</bdi>
            </li>
          ))}
        </ul>
      </SmoothSlot>
      {viewers.length > FIRST && (
        <button
          type="button"
          className="dashboard-more"
          aria-expanded={isWhole}
          onClick={() => setWhole(!isWhole)}
        >
          {isWhole ? t('Show less') : t('Show all {count}', { count: viewers.length })}
          <ChevronDown className="sd-chevron" size={13} aria-hidden="true" />
        </button>
      )}
    </div>
  );
}

/** Who chats and watches, per platform. */
export function WatchersCard() {
  const { viewers } = useLive('tiktokStats');
  const twitch = useLive('twitchStats');
  const kick = useLive('kickStats');
  const platforms = useLive('liveState', state => state?.platforms);
  const isTiktokLive = useLive('statuses', ({ tiktok }) => tiktok?.state === 'connected');
  const counted = (count: number) => tp(count, '{count} viewer', '{count} viewers');
  // TikTok's list is turned round, and Kick's is sorted by the latest `joinedAt`, so 30 comes
  // before 10; Twitch's keeps its order. `toReversed` and `toSorted` return copies, which matters
  // because the lists belong to the live state.
  const audiences: Audience[] = [
    {
      platform: 'tiktok',
      live: isTiktokLive,
      count: tp(viewers.length, '{count} active', '{count} active'),
      viewers: viewers.toReversed(),
    },
    { platform: 'twitch', live: twitch.live, count: counted(twitch.viewerCount), viewers: twitch.chatters },
    {
      platform: 'kick',
      live: kick.live,
      count: counted(kick.viewerCount),
      viewers: kick.chatters.toSorted((one, other) => other.joinedAt - one.joinedAt),
    },
    ...UNLISTED.map(platform => {
      // Without an entry in `liveState` a platform counts as offline with 0 viewers.
      const { live = false, viewerCount = 0 } = platforms?.[platform] ?? {};
      // Where viewers aren't counted the text is empty, so a live platform shows just its name.
      return { platform, live, count: countsViewers(platform) ? counted(viewerCount) : '', viewers: null };
    }),
  ];
  // An offline platform stays as long as it has names: Kick with 3 chatters is kept after the
  // stream. One from `UNLISTED` goes as soon as it is offline, since its null counts as no names.
  const shown = audiences.filter(({ live, viewers }) => live || (viewers ?? []).length > 0);
  return (
    <Card title={t('Watchers')}>
      {shown.length === 0 && <p>{t('No live streams yet. Connect a platform below.')}</p>}
      {shown.map(audience => (
        <Viewers key={audience.platform} {...audience} />
      ))}
    </Card>
  );
}
