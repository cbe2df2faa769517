/*
 * Checks the wording of times, post timing and obstacles, and how advice is read when parts are
 * missing or of the wrong type. Posts are built from postToEdit(null), so each test changes only
 * the fields it is about.
 */
import { expect, test } from 'vitest';
import { relativeTimeText } from '../../i18n/times.ts';
import { readAdvice } from './composer/advice.ts';
import { obstacleOf, postToEdit, timingOf } from './posts.ts';

const MINUTE = 60_000;

// The cases sit at the edges of the units: 59 min 40 s rounds up to 60m and doesn't turn into an
// hour, 23 h 40 min gives 24h and not a day, and 49 h gives 2d.
test.each([
  [0, 'in a moment'],
  [-MINUTE + 1, 'just now'],
  [59 * MINUTE + 40_000, 'in 60m'],
  [-(23 * 60 + 40) * MINUTE, '24h ago'],
  [49 * 60 * MINUTE, 'in 2d'],
])('%i ms from now is "%s"', (distance, text) => {
  // The present is passed in as a fixed number, so the result doesn't depend on the clock.
  expect(relativeTimeText(1e12 + distance, 1e12)).toBe(text);
});

test('a post says when it goes out, or what it waits for', () => {
  const post = postToEdit(null);
  expect(timingOf(post)).toMatchObject({ text: 'Best time pending analysis', isPending: true });
  const slot = { dayOfWeek: 'Friday', time: '20:00' };
  // An empty object is enough as a result, since only its presence is tested. The null for TikTok
  // must not be counted, which leaves 1.
  const advised = { ...post, bestTimeResult: {}, selectedSlots: { youtube: slot, tiktok: null } };
  expect(timingOf(advised).text).toBe('AI-optimized: 1 platform timed');
  expect(timingOf({ ...post, scheduleType: 'specific' }).text).toBe('No time set');
});

test('an older advice is read too, and whatever a language model leaves out', () => {
  const slot = { dayOfWeek: 'Friday', time: '20:00', score: 70 };
  // Five slots go in to show the cut to three; they have no confidence, so the score of 70 has to
  // stand in.
  const older = { recommendations: [{ platform: 'youtube', recommendedSlots: Array(5).fill(slot) }] };
  const [platform] = readAdvice(older as never)?.platforms ?? [];
  expect(platform?.top3).toHaveLength(3);
  expect(platform?.top3[0]).toMatchObject({ confidence: 70, dataQuality: 'low' });
  const odd = {
    summary: { text: 'Post' },
    platforms: [{ platform: 'youtube', top3: null }],
    postingOrder: 'none',
  };
  expect(readAdvice(odd as never)).toMatchObject({
    summary: '',
    platforms: [{ top3: [] }],
    postingOrder: [],
  });
});

test('a queued post says what keeps it from going out', () => {
  const { platforms } = postToEdit(null);
  // A new post has every platform switched off and would meet no obstacle, so one is enabled.
  const youtube = { ...platforms.youtube!, enabled: true };
  const post = { ...postToEdit(null), platforms: { ...platforms, youtube } };
  const connected = { youtube: { connected: true, username: '' } };
  // Neither connection nor video is there, and the connection is named first.
  expect(obstacleOf(post, {})).toBe("Can't go out yet: connect YouTube under Settings");
  expect(obstacleOf(post, connected as never)).toBe("Can't go out yet: it has no video");
  expect(obstacleOf({ ...post, videoUrl: 'https://example.com/a.mp4' }, connected as never)).toBe('');
});
