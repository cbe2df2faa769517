/*
 * Checks which cards insightsOf makes from invented daily rows, and how they are worded. A small
 * builder turns spans such as seven equal days into consecutive daily rows, and a helper hands
 * these to insightsOf together with empty defaults for the other sources. The current time is
 * derived from the number of rows, so the results don't depend on the day the tests run.
 */
import { expect, it } from 'vitest';
import type { TimeseriesRow } from '#shared/contract/viewerMetrics.ts';
import { t } from '../../../../src/i18n/node.ts';
import { noCounts } from '../viewers/whatRowAdds.ts';
import { insightsOf } from './index.ts';

const DAY = 86_400_000;
const START = Date.UTC(2026, 0, 1);

/** Days that are alike for a while: how many, and what each was like. */
const days = (...spans: [count: number, day: Partial<TimeseriesRow>][]) =>
  spans
    .flatMap(([count, day]) => Array.from({ length: count }, () => day))
    .map((day, index) => ({ ts: START + index * DAY, ...noCounts(), activeUsers: 0, ...day }));

/**
 * `more` is spread last, so a test can replace the empty heatmap, the lists or even `now`.
 */
function cards(daily: TimeseriesRow[], more: object = {}) {
  const heatmap = Array.from({ length: 7 }, () => Array(24).fill(0));
  const now = START + daily.length * DAY;
  const sources = { daily, heatmap, platforms: [], supporters: [], channel: '', now, ...more };
  return insightsOf(sources, t);
}
const shown = (...asked: Parameters<typeof cards>) =>
  cards(...asked).insights.map(({ title, headline }) => `${title}: ${headline}`);

it('says nothing where too little happened', () => {
  // Two days of 500 chats make the 1000 events; the five empty days don't count as active.
  expect(cards(days([2, { chats: 500 }], [5, {}]))).toMatchObject({
    insights: [],
    notEnough: { activeDays: 2, events: 1000 },
  });
  expect(cards(days([10, { chats: 9 }])).notEnough).toEqual({ activeDays: 10, events: 90 });
});

// In the break, the last chat falls on day 7 of 14, and from the start of that day to now it is 8
// days. Follows alone still count as activity, so the cadence stays at 7.0. In the quiet case
// chats fall by 5% and profit rises by 2%, and neither gets a card.
it.each([
  [
    'more chat and money',
    days([7, { chats: 10, profit: 1, follows: 1 }], [7, { chats: 20, profit: 2, follows: 2 }]),
    [
      'Revenue trending up: +100%',
      'Chat engagement up: +100%',
      'Streaming cadence: 7.0 days / week',
      'Follower growth: +14',
    ],
  ],
  [
    'hardly any change',
    days([7, { chats: 100, profit: 10 }], [7, { chats: 95, profit: 10.2 }]),
    ['Streaming cadence: 7.0 days / week'],
  ],
  [
    'the first week',
    days([7, {}], [7, { chats: 20, profit: 2 }]),
    ['Revenue this week: New', 'Chat this week: New', 'Streaming cadence: 3.5 days / week'],
  ],
  [
    'a break',
    days([7, { chats: 20, profit: 2 }], [7, { follows: 1 }]),
    ['No streams this week: 8 days off', 'Streaming cadence: 7.0 days / week', 'Follower growth: +7'],
  ],
  ['less than a week', days([6, { chats: 50 }]), []],
])('compares the weeks: %s', (_, daily, expected) => {
  expect(shown(daily)).toEqual(expected);
});

it('tells what more money came from, on YouTube too', () => {
  // Over seven days tips grow by 7 × 1 = 7 and Super Chats by 7 × 30 = 210, so the latter explain
  // the move.
  const week = { chats: 20, profit: 2, tipsValue: 2 };
  const { insights } = cards(
    days([7, week], [7, { ...week, tipsValue: 3, superchatsValue: 30, profit: 33 }]),
  );
  expect(insights[0]!.detail).toContain('Most of the move came from Super Chats, which shifted by +210');
});

it('names the hour, the platform and the supporter that stand out', () => {
  const heatmap = Array.from({ length: 7 }, () => Array(24).fill(0));
  // Row 3 is Wednesday, as the rows start on Sunday. The average of the two active hours is 25,
  // and 40 / 25 gives the 1.6×.
  heatmap[3]![20] = 40;
  heatmap[4]![20] = 10;
  const platforms = [
    { platform: 'twitch', profit: 30 },
    { platform: 'tiktok', profit: 9.5 },
  ];
  const supporters = [
    { user: 'Eve', gifts: 2, firstSeen: START, _metric: 5000 },
    { user: 'Bob', gifts: 1, firstSeen: START, _metric: 2500 },
  ];
  // Six rows are one too few for the cadence card, which leaves exactly these three.
  const { insights } = cards(days([6, { chats: 50 }]), { heatmap, platforms, supporters, channel: 'me' });
  expect(insights).toMatchObject([
    {
      headline: 'Wednesday 8 PM',
      subline: '40 chats and alerts in this hour · 1.6× busier than your typical streaming hour',
    },
    { headline: '$30', detail: expect.stringContaining('Your runner-up is TikTok at $9.50') },
    { headline: 'Eve', subline: '5,000 coins to me', detail: expect.stringContaining('(Bob) by 2.0×') },
  ]);
});
