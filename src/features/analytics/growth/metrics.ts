/*
 * Lists the metrics that the growth page can show, with their names, colors and sources. The
 * source field splits them in two: stream metrics carry a function that reads a value from a
 * recorded stream, while platform metrics leave that to the code that builds rows from the
 * platform's numbers. SOURCES gives each source the name that is put into sentences on the page.
 */
import { subsOf } from '#shared/alertCounts.ts';
import { verbatim } from '#shared/msg.ts';
import { msg } from '../../../i18n/index.ts';
import { CHART_COLORS } from '../../../theme/tokens.ts';
import { HOUR } from '../formats.ts';
import { endOf, type Stream } from '../stream.ts';

interface Named {
  key: string;
  label: string;
  /** Names of the first two numbers above the chart. */
  total: string;
  /**
   * Stands over the number of rows, so it names what one row is: a stream, a day or a video.
   */
  count: string;
  color: string;
}
/** A number of each stream that the app has recorded. */
interface OfStreams extends Named {
  source: 'streams';
  valueOf: (stream: Stream) => number;
  /** A sum would count the same people again and again. */
  isAverage?: true;
}
/**
 * Has no valueOf: growthRows picks the field by the source, and sends sources that begin with
 * "twitch" to the Twitch numbers and the others to YouTube.
 */
interface OfPlatform extends Named {
  source: 'twitchFollowers' | 'twitchVideos' | 'youtubeViews' | 'youtubeLikes';
}
export type GrowthMetric = OfStreams | OfPlatform;

/**
 * Taken by position, so a new order in CHART_COLORS changes which metric has which color.
 */
const [violet, cyan, sky, green, amber, pink, blue] = CHART_COLORS;
/**
 * The const keeps source as the literal that GrowthMetric is told apart by; a plain string
 * wouldn't fit the type.
 */
const ofStreams = { source: 'streams', count: msg('Streams') } as const;

/**
 * The order is that of the menu, and the first entry is what an unknown key falls back to. The
 * keys are also what a choice stores, and two of them are named as defaults by the card.
 */
export const GROWTH_METRICS: readonly GrowthMetric[] = [
  {
    key: 'twitchFollowers',
    source: 'twitchFollowers',
    label: msg('New Twitch followers'),
    total: msg('New followers'),
    count: msg('Days'),
    color: violet,
  },
  {
    ...ofStreams,
    key: 'appChats',
    label: msg('Chats'),
    total: msg('Total chats'),
    color: cyan,
    valueOf: ({ chats }) => chats,
  },
  {
    ...ofStreams,
    key: 'appChatters',
    label: msg('Chatters'),
    total: msg('Chatters per stream'),
    color: sky,
    isAverage: true,
    valueOf: ({ uniqueChatters }) => uniqueChatters,
  },
  {
    ...ofStreams,
    key: 'appFirstTimers',
    label: msg('First-time chatters'),
    total: msg('First-time chatters'),
    color: green,
    valueOf: ({ firstTimeChatters }) => firstTimeChatters,
  },
  {
    ...ofStreams,
    key: 'appHours',
    label: msg('Hours live'),
    total: msg('Hours live'),
    color: amber,
    // Rounded to tenths for each stream, before anything is summed: 100 minutes are 1.67 hours and
    // count as 1.7, so two such streams make 3.4 and not 3.3.
    valueOf: stream => Math.round(((endOf(stream) - stream.startedAt) / HOUR) * 10) / 10,
  },
  {
    ...ofStreams,
    key: 'appFollows',
    label: msg('New followers while live'),
    total: msg('New followers'),
    color: pink,
    valueOf: ({ follows }) => follows,
  },
  {
    ...ofStreams,
    key: 'appSubs',
    label: msg('Subs'),
    total: msg('Total subs'),
    color: blue,
    valueOf: subsOf,
  },
  {
    ...ofStreams,
    key: 'appGifts',
    label: msg('Gifts'),
    total: msg('Total gifts'),
    color: violet,
    valueOf: ({ gifts }) => gifts,
  },
  {
    key: 'twitchVideoViews',
    source: 'twitchVideos',
    label: msg('Views of Twitch videos'),
    total: msg('Total views'),
    count: msg('Broadcasts'),
    color: violet,
  },
  {
    key: 'youtubeVideoViews',
    source: 'youtubeViews',
    label: msg('Views of YouTube videos'),
    total: msg('Total views'),
    count: msg('Videos'),
    color: pink,
  },
  {
    key: 'youtubeVideoLikes',
    source: 'youtubeLikes',
    label: msg('Likes of YouTube videos'),
    total: msg('Total likes'),
    count: msg('Videos'),
    color: amber,
  },
];

/** Where the numbers come from, as a sentence names it. */
export const SOURCES: Record<GrowthMetric['source'], string> = {
  streams: msg('your streams'),
  twitchFollowers: verbatim('Twitch'),
  twitchVideos: verbatim('Twitch'),
  youtubeViews: verbatim('YouTube'),
  youtubeLikes: verbatim('YouTube'),
};
