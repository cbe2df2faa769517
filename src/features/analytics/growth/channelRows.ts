/*
 * Turns what each platform told about a channel into labelled texts, ready to show. Each platform
 * has a function of its own that returns the same shape: single rows, and titled lists that may be
 * empty. Small helpers write the values and put a dash where a number or text is absent. Rows that
 * make sense only during a broadcast depend on the live flag.
 */
import type { KickNumbers, TwitchNumbers, YoutubeNumbers } from '#shared/contract/platformNumbers.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { HOUR } from '../formats.ts';

/** Numbers with their names; those under a heading are a list of their own. */
export interface ChannelRow {
  label: string;
  value: string;
}
export interface ChannelFacts {
  rows: ChannelRow[];
  lists: { title: string; rows: ChannelRow[] }[];
}

/**
 * The longest that a list of videos or cheerers gets.
 */
const LISTED = 5;
const CATEGORIES = 2;

/** What a platform doesn't tell is no 0. */
const count = (value: number | null | undefined) => (value == null ? '–' : formatNumber(value));
/**
 * Unlike count, which keeps a 0, this also turns an empty text into the dash.
 */
const text = (value: string | undefined) => value || '–';
const viewsText = (views: number | null) =>
  views === null ? '–' : tp(views, '{count} view', '{count} views');

/**
 * The mean of each video's own rate, so a short video weighs as much as a long one: 100 views in
 * one hour and 100 in four give 100 and 25, shown as 63. An empty list would give NaN, so the
 * caller checks the length first.
 */
function viewsPerHour(videos: TwitchNumbers['pastStreams']) {
  // Anything under an hour counts as a full one. A video of 30 minutes with 50 views has a rate of
  // 50, not 100, and a length of 0 can't divide by 0.
  const rates = videos.map(
    ({ viewCount, durationSec }) => viewCount / Math.max(1, (durationSec * 1000) / HOUR),
  );
  return Math.round(rates.reduce((sum, rate) => sum + rate, 0) / rates.length);
}

export function twitchFacts(twitch: TwitchNumbers): ChannelFacts {
  const { followerCount, subscribers, bitsTotals, live, channel, pastStreams, topCheerers } = twitch;
  const { allTime, month, approximate } = bitsTotals;
  // Entries are a row, a list of rows or an empty list, and the flat at the end joins them, so an
  // empty list leaves no trace. Bits are left out when they are 0 as well as when absent, while
  // followers and subscribers keep their row with a dash.
  const rows = [
    { label: t('Followers'), value: count(followerCount) },
    { label: t('Subscribers'), value: count(subscribers?.total) },
    allTime ? { label: approximate ? t('Bits (top 100)') : t('Bits (all-time)'), value: count(allTime) } : [],
    month ? { label: t('Bits this month'), value: count(month) } : [],
    live.live
      ? [
          { label: t('Live viewers'), value: count(live.viewerCount) },
          { label: t('Title'), value: text(live.title) },
          { label: t('Game'), value: text(live.gameName) },
        ]
      : channel
        ? [
            { label: t('Last title'), value: text(channel.title) },
            { label: t('Last game'), value: text(channel.gameName) },
          ]
        : [],
    pastStreams.length > 0 ? { label: t('Views per hour'), value: count(viewsPerHour(pastStreams)) } : [],
  ].flat();
  return {
    rows,
    lists: [
      {
        title: t('Last broadcasts'),
        rows: pastStreams
          .slice(0, LISTED)
          .map(({ title, id, viewCount }) => ({ label: title || id, value: viewsText(viewCount) })),
      },
      {
        title: t('Top cheerers (all-time)'),
        rows: topCheerers.slice(0, LISTED).map(({ rank, user, score }) => ({
          label: `${rank}. ${user}`,
          value: tp(score, '{count} bit', '{count} bits'),
        })),
      },
    ],
  };
}

/**
 * Live rows are spread in after the totals and vanish when the channel is offline.
 */
export function youtubeFacts({ channelStats, live, recentVideos }: YoutubeNumbers): ChannelFacts {
  // A hidden count is named as such before the number is looked at, so whatever number comes with
  // it is not shown.
  const subscribers = channelStats?.hiddenSubCount ? t('Hidden') : count(channelStats?.subscriberCount);
  return {
    rows: [
      { label: t('Subscribers [youtube]'), value: subscribers },
      { label: t('Total views'), value: count(channelStats?.viewCount) },
      { label: t('Videos'), value: count(channelStats?.videoCount) },
      ...(live.live
        ? [
            { label: t('Live viewers'), value: count(live.concurrentViewers) },
            { label: t('Live title'), value: text(live.title) },
          ]
        : []),
    ],
    lists: [
      {
        title: t('Recent uploads'),
        rows: recentVideos
          .slice(0, LISTED)
          .map(({ title, id, viewCount }) => ({ label: title || id, value: viewsText(viewCount) })),
      },
    ],
  };
}

/**
 * An offline channel gets a row that says so, where the other two platforms just drop or replace
 * their live rows. There are no lists here, but the empty array keeps the shape the same.
 */
export function kickFacts({ channel, followerCount, live }: KickNumbers): ChannelFacts {
  return {
    rows: [
      { label: t('Channel'), value: text(channel.name) },
      { label: t('Followers'), value: count(followerCount) },
      ...(live.live
        ? [
            { label: t('Live viewers'), value: count(live.viewerCount) },
            { label: t('Title'), value: text(live.title) },
            { label: t('Categories'), value: text(formatList(live.categories.slice(0, CATEGORIES))) },
          ]
        : [{ label: t('Now'), value: t('Channel offline.') }]),
    ],
    lists: [],
  };
}
