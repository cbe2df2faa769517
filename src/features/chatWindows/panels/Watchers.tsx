/*
 * Brings the audiences of all platforms into one shape, then draws the viewer numbers at the top
 * and the names by platform below. Twitch and Kick have statistics of their own; TikTok and the
 * unlisted platforms are put together from the live state and from recent viewers or chat lines.
 * Each list is cut to the allowed rows, with the rest kept as a number, and platforms that have
 * nothing to show are dropped last.
 */
import { Eye } from 'lucide-react';
import { countsViewers } from '#shared/platforms/list.ts';
import { keyed } from '../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { UNLISTED } from '../unlisted.ts';
import { useChatWindow, useShown, useWindowSettings } from '../window/chatWindow.ts';
import { mostRows } from './column.ts';
import { Panel } from './Panel.tsx';
import { Person } from './Person.tsx';

/**
 * The common shape that both `Count` and `Chatters` draw, after the lists have been cut.
 */
interface Audience {
  platform: string;
  live: boolean;
  viewerCount: number;
  chatters: readonly { user: string; avatarUrl?: string | null }[];
  /** How many chat that have no row. */
  more: number;
}

function Count({ platform, viewerCount }: Audience) {
  const { label, logo, color } = platformDescriptor(platform);
  return (
    <span
      className="viewer-count"
      style={{ '--own': color ?? undefined }}
      title={`${label}: ${tp(viewerCount, '{count} live viewer', '{count} live viewers')}`}
    >
      {logo && <img src={logo} alt={label} />}
      {formatNumber(viewerCount)}
    </span>
  );
}

/**
 * Also drawn for a platform that is offline but still has names, which is when the "offline" mark
 * shows.
 */
function Chatters({ platform, live, chatters, more }: Audience) {
  const { label, logo, color } = platformDescriptor(platform);
  return (
    <div>
      <h3 style={{ color: color ?? undefined }}>
        {logo && <img src={logo} alt="" />}
        {label}
        {!live && <small>{t('offline')}</small>}
      </h3>
      {chatters.length === 0 && <p>{t('No chat activity yet.')}</p>}
      {keyed(chatters, ({ user }) => user).map(([key, { user, avatarUrl }]) => (
        <Person key={key} user={user} avatarUrl={avatarUrl} size={22} />
      ))}
      {more > 0 && <p className="panel-more">{t('+{count} more', { count: formatNumber(more) })}</p>}
    </div>
  );
}

/** Who wrote on a platform that has no list of them, the last one first. */
function useWriters() {
  // Newest line first, on which the order in the function below rests. `toReversed` makes a copy,
  // so the shown lines stay as they are.
  const lines = useShown(useChatWindow().unlistedChat).toReversed();
  return (platform: string) => {
    const theirs = lines.filter(line => line.platform === platform);
    // A `Map` keeps the order in which its keys first came. For lines by A, B, A, B, C, A the
    // reversed list starts A, C, B, and so do the groups.
    const last = Map.groupBy(theirs, ({ user }) => user ?? '');
    // The first line of a group is the viewer's latest, so the newest picture is taken. A group is
    // never empty, hence the `!`.
    return [...last].map(([user, [line]]) => ({ user, avatarUrl: line!.avatarUrl as string | null }));
  };
}

/** Who chats on each platform, and how many watch. */
export function Watchers() {
  const twitch = useLive('twitchStats');
  const kick = useLive('kickStats');
  const platforms = useLive('liveState', state => state?.platforms);
  // Turned round into a copy, so that cutting the list keeps the viewers from its end.
  const tiktokViewers = useLive('tiktokStats', ({ viewers }) => viewers).toReversed();
  const writersOn = useWriters();
  const most = mostRows(useWindowSettings().settings);
  const audienceOf = (platform: string, chatters: Audience['chatters']) => {
    // The defaults step in only for undefined; a `viewerCount` of null passes them and becomes 0
    // below.
    const { live = false, viewerCount = 0 } = platforms?.[platform] ?? {};
    // Names are dropped while offline, so the last filter takes such a platform out altogether.
    // Twitch and Kick don't come through here, and keep theirs.
    const known = live ? chatters : [];
    return { platform, live, viewerCount: viewerCount ?? 0, chatters: known, chattersTotal: known.length };
  };
  // `toSorted` copies as well: the live state is shared and mustn't be reordered in place.
  const newest = kick.chatters.toSorted((one, other) => other.joinedAt - one.joinedAt);
  // In the order of the panel. For Kick, `chatters: newest` must follow the spread, or the
  // unsorted list would win.
  const audiences = [
    { platform: 'twitch', ...twitch },
    { platform: 'kick', ...kick, chatters: newest },
    audienceOf('tiktok', tiktokViewers),
    ...UNLISTED.map(platform => audienceOf(platform, writersOn(platform))),
  ]
    .map(({ platform, live, viewerCount, chatters, chattersTotal }): Audience => {
      const shown = chatters.slice(0, most);
      // Counted from the total and not from the list at hand: a total of 40 with 10 rows shown
      // leaves 30 more. Offline there is no rest to speak of, so it is 0.
      return { platform, live, viewerCount, chatters: shown, more: live ? chattersTotal - shown.length : 0 };
    })
    .filter(({ live, chatters }) => live || chatters.length > 0);
  // Only for the numbers at the top: a live platform that doesn't count viewers still has its
  // names below.
  const counted = audiences.filter(({ live, platform }) => live && countsViewers(platform));
  return (
    <Panel name="watchers" icon={Eye} title={t('Watchers')}>
      {counted.length > 0 && (
        <div className="viewer-counts">
          {counted.map(audience => (
            <Count key={audience.platform} {...audience} />
          ))}
        </div>
      )}
      {audiences.length === 0 && <p>{t('No active streams yet.')}</p>}
      {audiences.map(audience => (
        <Chatters key={audience.platform} {...audience} />
      ))}
    </Panel>
  );
}
