/*
 * Puts the payload into words for the model, and holds the instructions and the answer's schema
 * that go with it. `promptOf` gives the four parts of the payload to one function each, which
 * returns lines with an empty string for what has nothing to say. The empty ones are dropped and
 * the rest joined under a title. The parts are of unknown shape and read field by field, so a
 * missing field shortens the prompt or reads as 0.
 */
import { alertsOf } from '#shared/alertCounts.ts';
import type { SessionCounts } from '#shared/contract/streamAnalytics.ts';
import { isObject, itemsOf, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { type NarrativePayload, numberIn, topOf } from './payload.ts';

/**
 * The names `narrative` and `key_facts`, and the four trends, stand here, in the schema and, for
 * the two names, in the code that reads the answer. Change them together.
 */
export const SYSTEM = `You are an analyst who writes the summary of a finished live stream for the streamer's own dashboard.

Write two things.

narrative: one paragraph of 3 to 5 sentences in plain text, without headers, lists, markdown or preamble. Lead with the most interesting fact. Tie how many people watched to what happened in chat, gifts and subscriptions. Use the exact numbers. Compare in percent only when the previous stream is given. Name a zero only when it is notable. Don't judge what the stream was about.

key_facts: exactly 3 facts, the most interesting first. Each has a label (a short noun phrase of at most 24 characters), a value (the number, with the change in parentheses when it can be compared, under 32 characters) and a trend ("up" for a positive change, "down" for a negative one, "flat" for none, "neutral" when nothing is compared). Prefer facts that are truly interesting, and a mix of audience, revenue and conversation where that costs no strength.`;

/**
 * Fixes the shape alone. That there are three facts, and how long a label or value may be, is
 * asked for in the instructions and not enforced here.
 */
export const SCHEMA = {
  type: 'object',
  additionalProperties: false,
  required: ['narrative', 'key_facts'],
  properties: {
    narrative: { type: 'string' },
    key_facts: {
      type: 'array',
      items: {
        type: 'object',
        additionalProperties: false,
        required: ['label', 'value', 'trend'],
        properties: {
          label: { type: 'string' },
          value: { type: 'string' },
          trend: { type: 'string', enum: ['up', 'down', 'flat', 'neutral'] },
        },
      },
    },
  },
};

/**
 * Stay within the ten words that go into the payload's hash. With more, the prompt could change
 * while the hash doesn't, and an old summary would be kept.
 */
const WORDS = 8;
const HOUR_SEC = 3600;

/**
 * Takes a number that is already in percent: 12.4 gives "+12%" and -3.6 gives "-4%".
 */
const signed = (value: number) => `${value > 0 ? '+' : ''}${value.toFixed(0)}%`;
/** A line only for what is there and not 0. */
const line = (name: string, value: number | string, more = '') => (value ? `${name}: ${value}${more}` : '');

/** By the streamer's own clock, which the summary may quote. */
function startOf(broadcast: unknown) {
  // A missing or unreadable date parses to NaN, which drops the line. The text is in the time zone
  // of the computer this runs on.
  const at = Date.parse(toText(own(broadcast, 'createdAt')));
  return at ? new Date(at).toLocaleString('en-US', { dateStyle: 'full', timeStyle: 'short' }) : '';
}

function broadcastLines(broadcast: unknown) {
  // Zero views are worth telling, so this tests for a missing count itself instead of using
  // `line`, which would drop the 0.
  const views = own(broadcast, 'viewCount');
  return [
    line('Title', toText(own(broadcast, 'title'))),
    line('Started', startOf(broadcast)),
    line('Duration', (numberIn(broadcast, 'durationSec') / HOUR_SEC).toFixed(2), ' hours'),
    views === undefined || views === null ? '' : `Twitch view count: ${toNumber(views) || 0}`,
  ];
}

/**
 * The app's own analysis brings rank, total, ratio and views per hour. The other lines appear when
 * a payload sent from elsewhere has those fields.
 */
function analysisLines(analysis: unknown) {
  const number = (name: string) => numberIn(analysis, name);
  const followers = own(analysis, 'followerSpike');
  const offset = number('hourOffset');
  return [
    number('rank') && number('totalCount')
      ? `Rank by views: ${number('rank')} of ${number('totalCount')} streams`
      : '',
    number('ratio') ? `Compared with the channel's average view count: ${number('ratio').toFixed(2)}×` : '',
    line('Views per hour of stream', Math.round(number('viewsPerHour'))),
    number('viewsPerHourLift')
      ? `Views per hour against the average: ${signed(number('viewsPerHourLift'))}`
      : '',
    own(analysis, 'isPeakWindow') === true ? "Started in the channel's usual window" : '',
    offset ? `Started ${offset} hours off the channel's usual window` : '',
    number('dowLift')
      ? `Against other streams on this weekday: ${signed(number('dowLift'))} (${number('dowSiblingsCount')} streams)`
      : '',
    numberIn(followers, 'day')
      ? `Followers gained that day: ${numberIn(followers, 'day')} (${numberIn(followers, 'lift').toFixed(1)}× the daily average)`
      : '',
  ];
}

function sentimentLine(chat: unknown) {
  const sentiment = own(chat, 'sentiment');
  const [positive, neutral, negative] = ['positive', 'neutral', 'negative'].map(name =>
    numberIn(sentiment, name),
  ) as [number, number, number];
  const all = positive + neutral + negative;
  // Without any rated message there is nothing to divide by, and no mood to tell.
  if (all === 0) return '';
  // Neutral is what remains after rounding the other two, so the three add up to 100: one message
  // of each kind gives 33, 34 and 33.
  const [good, bad] = [Math.round((positive / all) * 100), Math.round((negative / all) * 100)];
  return `Mood: ${good}% positive / ${100 - good - bad}% neutral / ${bad}% negative`;
}

function chatLines(chat: unknown) {
  const number = (name: string) => numberIn(chat, name);
  // The busiest platform comes first. A count that is no number is taken as 0.
  const platforms = Object.entries(membersOf(own(chat, 'chatsByPlatform')))
    .map(([name, count]) => [name, toNumber(count) || 0] as const)
    .sort(([, a], [, b]) => b - a)
    .map(([name, count]) => `${name} ${count}`);
  // Rounded to seconds before it is split into minutes: 119,600 ms becomes "2 min 0 s", where
  // rounding afterwards would give "1 min 60 s".
  const silence = Math.round(number('longestGapMs') / 1000);
  const raiders = number('raidViewersTotal');
  // For gifted subs the larger of two counts is taken. The tally raises `giftSubs` by one for each
  // gifting and `giftSubsTotal` by the subs in it, and a payload may have just the first.
  return [
    line('Messages', number('chats')),
    line('Unique chatters', number('uniqueChatters')),
    line('Chatters who had never written before', number('firstTimeChatters')),
    line('Messages by platform', platforms.join(', ')),
    line('Alerts, such as follows, subs and raids', alertsOf(chat as SessionCounts) || 0),
    line('Gifts', number('gifts'), number('coins') ? ` (${number('coins')} coins)` : ''),
    line('Subs', number('subs')),
    line('Gifted subs', Math.max(number('giftSubs'), number('giftSubsTotal'))),
    line('New followers', number('follows')),
    line(
      'Raids',
      number('raids'),
      raiders ? ` (${raiders === 1 ? '1 viewer came along' : `${raiders} viewers came along`})` : '',
    ),
    line('Tips', number('tips')),
    line('Cheers', number('cheers')),
    sentimentLine(chat),
    silence ? `Longest silence in chat: ${Math.floor(silence / 60)} min ${silence % 60} s` : '',
    line('Moments in which chat went wild', itemsOf(own(chat, 'moments')).length),
    line('Top words', topOf(chat, 'topWords', WORDS).join(', ')),
    line('Top emotes', topOf(chat, 'topEmotes', WORDS).join(' ')),
  ];
}

function beforeLines(prev: unknown) {
  const number = (name: string) => numberIn(prev, name);
  // This line stays even when its numbers are 0, so the model has something to compare with.
  return [
    `Messages: ${number('chats')}, chatters: ${number('uniqueChatters')}, first-timers: ${number('firstTimeChatters')}`,
    number('gifts') ? `Gifts: ${number('gifts')}, subs: ${number('subs')}` : '',
  ];
}

/** The numbers of one stream in words. */
export function promptOf({ broadcast, analysis, chat, prev }: NarrativePayload): string {
  const sections: [title: string, given: unknown, lines: (given: unknown) => string[]][] = [
    ['Broadcast metadata:', broadcast, broadcastLines],
    ['Performance vs. peer broadcasts:', analysis, analysisLines],
    ['Local chat & event analytics (from our event log):', chat, chatLines],
    ['Previous stream (for comparison):', prev, beforeLines],
  ];
  // A part that is null goes together with its title. That matters for the previous stream, as the
  // instructions allow percentages only when it is given.
  return sections
    .filter(([, given]) => isObject(given))
    .map(([title, given, lines]) => [title, ...lines(given).filter(Boolean)].join('\n'))
    .join('\n\n');
}
