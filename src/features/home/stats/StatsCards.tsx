/*
 * Shows a card of live numbers for Twitch, TikTok and Kick, as far as the connection rows call for
 * them. Each card is a component that reads its own live stats, so those hooks run only while it
 * is mounted. TikTok's card also polls the server for the gifters who may pass the read-aloud
 * filter. The others share one line with viewers and chatters.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { comma, t, tp } from '../../../i18n/index.ts';
import { relativeAgo } from '../../../i18n/times.ts';
import { useLive } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';
import type { HomeConnectionRow } from '../connectionRows.ts';
import { coinsText, likesText } from '../words.ts';
import { HomeListBlock, ViewerCountLine } from './parts.tsx';

/**
 * Limits the names drawn, not the chatter total beside the viewer count.
 */
const MOST_CHATTERS = 80;
const MOST_JOINS = 8;
const MOST_RANKS = 5;
const GIFTERS_EVERY_MS = 5000;
/**
 * Used where the setting is missing, zero or not a number.
 */
const USUAL_GIFTERS = 3;

/** A number that a streamer typed, or that came from an older version. */
const whole = (value: unknown) => Math.trunc(Number(value)) || 0;

function TwitchStatsCard() {
  const stats = useLive('twitchStats');
  return (
    <SectionCard
      title="Twitch"
      hint={t(
        "Viewers is Twitch's live count. Chatters are people signed in to Twitch who are in your chat, so viewers who aren't signed in don't show up as chatters.",
      )}
    >
      <ViewerCountLine platform="twitch" {...stats} />
      {stats.chatters.length > 0 && (
        <ul className="home-chatter-names" translate="no">
          {stats.chatters.slice(0, MOST_CHATTERS).map(({ user, login }, index) => (
            <li key={index}>{user || login || '?'}</li>
          ))}
        </ul>
      )}
    </SectionCard>
  );
}

/**
 * The channel's name joins the title once it is known.
 */
function KickStatsCard() {
  const stats = useLive('kickStats');
  const { channel } = stats;
  return (
    <SectionCard title={channel ? t('Kick, {channel}', { channel }) : 'Kick'}>
      <ViewerCountLine platform="kick" {...stats} />
    </SectionCard>
  );
}

/**
 * Taken from the route's contract, so a change of the answer shows up as a type error here.
 */
type Gifters = Answer<'GET /api/tiktok/topgifters'>['topGifters'];

/** Those whose gifts let them past the read-aloud filter; null while nobody may. */
function useQualifyingGifters() {
  // The empty object covers settings without a TikTok part: all three values are then undefined
  // and the list stays off.
  const { topGifterSpeak, topGifterCount, topGifterMinCoins } =
    useLive('settings', ({ tts }) => tts.tiktok) ?? {};
  // Both values are brought into range before they are sent. A count of '4.7' becomes 4, 'abc' or
  // 0 becomes 3, and -2 becomes 1; a minimum of -5 becomes 0.
  const query = {
    n: Math.max(1, whole(topGifterCount) || USUAL_GIFTERS),
    min: Math.max(0, whole(topGifterMinCoins)),
  };
  const [gifters, setGifters] = useState<Gifters>([]);
  async function ask() {
    // A failed request gives null, and the list from the last good answer stays on screen.
    const answer = await apiRequest('GET /api/tiktok/topgifters', { query }).catch(() => null);
    if (answer) setGifters(answer.topGifters ?? []);
  }
  // Without the setting there is no interval, so nothing is polled.
  usePoll(ask, topGifterSpeak ? GIFTERS_EVERY_MS : null);
  // The state may still hold gifters from before the setting was switched off; null hides them and
  // takes the whole block away.
  return topGifterSpeak ? gifters : null;
}

function TiktokStatsCard() {
  const { recentJoins, top, topGifts } = useLive('tiktokStats');
  const qualifying = useQualifyingGifters();
  // topGifts can hold gifts from other platforms, which don't belong on this card.
  const gifters = topGifts.filter(({ platform }) => platform === 'tiktok');
  // Either list is enough to show the gift blocks. If only the qualifying list has names, 'Top
  // gifters' appears with its empty text; if only the other has, the filter block does so while
  // its setting is on. With both empty, neither is drawn.
  const hasGifters = gifters.length > 0 || (qualifying?.length ?? 0) > 0;
  return (
    <SectionCard
      title="TikTok"
      className="home-wide"
      hint={t(
        'Likes, joins and gifts from this TikTok LIVE. Likers leave the list half an hour after their last like.',
      )}
    >
      <div className="home-blocks">
        <HomeListBlock
          title={t('Recent joins')}
          empty={t('No joins yet.')}
          rows={recentJoins.slice(0, MOST_JOINS).map(({ user, joinedAt }) => ({
            name: user || t('Someone'),
            value: relativeAgo(joinedAt),
          }))}
        />
        <HomeListBlock
          isRanked
          title={t('Top likers')}
          empty={t('No likes yet.')}
          rows={top.slice(0, MOST_RANKS).map(({ user, count }) => ({ name: user, value: likesText(count) }))}
        />
        {hasGifters && (
          <HomeListBlock
            isRanked
            title={t('Top gifters')}
            empty={t('No gifts yet.')}
            rows={gifters.slice(0, MOST_RANKS).map(({ user, value, count }) => ({
              name: user,
              value: [coinsText(value), tp(count, '{count} gift', '{count} gifts')].join(comma()),
            }))}
          />
        )}
        {qualifying && hasGifters && (
          <HomeListBlock
            isRanked
            title={t('Can skip the TTS filter')}
            empty={t('No qualifying gifters yet.')}
            rows={qualifying.map(({ user, value }) => ({ name: user, value: coinsText(value) }))}
          />
        )}
      </div>
    </SectionCard>
  );
}

/**
 * The keys must equal the keys of the connection rows. Their order is the order on screen,
 * whatever order the rows come in.
 */
const CARDS = { twitch: TwitchStatsCard, tiktok: TiktokStatsCard, kick: KickStatsCard };

/** The numbers of each platform that tells some, while its chat is open or it has the stream. */
export function StatsCards({ rows }: { rows: readonly HomeConnectionRow[] }) {
  // An open chat is enough without a stream, and a stream is enough without an open chat. A
  // platform with no row at all gets no card.
  const isTold = (id: string) => rows.some(({ key, live, onAir }) => key === id && (live || onAir));
  const shown = Object.entries(CARDS).filter(([id]) => isTold(id));
  if (shown.length === 0) return null;
  return (
    <div className="home-row" data-usage-ignore>
      {shown.map(([id, Card]) => (
        <Card key={id} />
      ))}
    </div>
  );
}
