/*
 * Checks the scoring of hours from the usual values alone up to many own posts, and the limit on
 * kept posts. The helpers build posts that are all dated to one moment, run them through the real
 * heatmapOf and scoreSlots, and pick out one slot.
 */
import { expect, test } from 'vitest';
import { heatmapOf, type PerformanceRecord, withRecord } from './history.ts';
import { priorsOf, USUAL } from './priors.ts';
import { scoreSlots } from './scores.ts';

/**
 * Taken once and used both as the posts' date and as the heatmap's present, so each post has age 0
 * and weighs exactly 1.
 */
const NOW = Date.now();
const [WEDNESDAY, THURSDAY, FRIDAY] = [3, 4, 5];

const records = (count: number, fields: Partial<PerformanceRecord>): PerformanceRecord[] =>
  Array.from({ length: count }, () => ({
    platform: 'youtube',
    dayOfWeek: 0,
    hour: 0,
    velocityScore: 1,
    postedAt: new Date(NOW).toISOString(),
    ...fields,
  }));
const flat = (value: number) => Array.from({ length: 7 }, () => Array<number>(24).fill(value));

/**
 * The situation is spread last and so can replace the platform, category or availability. The
 * heatmap is built from YouTube posts whatever platform is given.
 */
function score(day: number, hour: number, posts: PerformanceRecord[] = [], situation = {}) {
  const heatmap = heatmapOf(posts, 'youtube', NOW);
  const given = { platform: 'youtube', category: 'gaming', contentType: 'video', availability: null };
  const slots = scoreSlots({ ...given, heatmap, ...situation });
  return { slots, slot: slots.find(one => one.dayOfWeek === day && one.hour === hour)! };
}

test('crowded hours count less, in each category once', () => {
  expect([
    priorsOf('youtube', 'gaming')?.[THURSDAY]?.[20],
    priorsOf('youtube', 'other')?.[THURSDAY]?.[20],
  ]).toEqual([74, 74]);
  // Notable values times the crowding factor: 70 * 0.88 = 61.6 and 68 * 0.9 = 61.2. The third hour
  // isn't notable in its category, so 40 * 0.88 = 35.2.
  expect(priorsOf('instagram', 'music')?.[WEDNESDAY]?.[12]).toBe(62);
  expect(priorsOf('twitter', 'lifestyle')?.[1]?.[8]).toBe(61);
  expect(priorsOf('tiktok', 'educational')?.[FRIDAY]?.[20]).toBe(35);
  expect(priorsOf('myspace', 'gaming')).toBeNull();
});

test('without a single post the usual hours win, and nobody claims to know', () => {
  const { slots } = score(0, 0);
  expect(slots.slice(0, 2).map(({ dayOfWeek, hour, score: own }) => [dayOfWeek, hour, own])).toEqual([
    [THURSDAY, 21, 79],
    [FRIDAY, 20, 79],
  ]);
  expect(slots.every(({ confidence, dataQuality }) => confidence === 5 && dataQuality === 'low')).toBe(true);
  // Thursday at 20:00 starts level with 21:00 at 80, but crowding takes it to 74 and out of the
  // first two places.
  expect(score(THURSDAY, 20).slot.score).toBe(74);
  expect(score(0, 0, [], { platform: 'myspace' }).slot.score).toBe(USUAL);
});

test('own posts and followers outweigh the usual', () => {
  const one = score(FRIDAY, 20, records(1, { dayOfWeek: FRIDAY, hour: 20 })).slot;
  expect(one).toMatchObject({
    score: 78,
    confidence: 14,
    layers: { historical: { score: 79, posts: 1, slotN: 1 } },
  });
  // Twenty posts in all, three of them in the hour that is asked for.
  const many = [
    ...records(3, { dayOfWeek: 1, hour: 3, velocityScore: 2 }),
    ...records(17, { dayOfWeek: 2, hour: 3 }),
  ];
  expect(score(1, 3, many, { availability: flat(87) }).slot).toMatchObject({
    score: 75,
    confidence: 72,
    dataQuality: 'high',
    layers: { historical: { score: 78 } },
  });
  // All 50 posts lie on Sunday at 0:00, so the hour asked for has none of its own.
  expect(score(1, 3, records(50, {}), { availability: flat(100) }).slot).toMatchObject({
    score: 55,
    confidence: 89,
  });
});

test('a platform keeps its last 500 posts, and takes none from another', () => {
  // YouTube is exactly full here, so one more post pushes out its oldest, while the single TikTok
  // post stays: 1 + 500 = 501.
  const full = [...records(1, { platform: 'tiktok' }), ...records(500, { hour: 1 })];
  const kept = withRecord(full, 'youtube', new Date(NOW), 12);
  expect(kept).toHaveLength(501);
  // The velocity of 12 was cut to the upper limit of 10.
  expect(kept.at(-1)?.velocityScore).toBe(10);
  expect(kept[0]?.platform).toBe('tiktok');
});
