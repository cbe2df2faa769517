/*
 * Checks which rows are picked from the playing state and how rows on their way out are merged in,
 * using tracks named by one letter and rows written as a short string.
 */
import { expect, test } from 'vitest';
import type { Track } from '#shared/contract/music.ts';
import { mergeRows, wantedRows } from './stack.ts';

const track = (id: string): Track => ({
  id,
  uri: '',
  name: id,
  artist: '',
  artists: [],
  albumArt: null,
  durationMs: 1000,
  explicit: false,
});
/**
 * Each character of the queue string becomes a track, so 'babcd' gives five entries with b in it
 * twice.
 */
const state = (current: string | null, queue: string) => ({
  current: current ? { ...track(current), isPlaying: true, progressMs: 0 } : null,
  queue: [...queue].map(track),
});
/**
 * A row is written as its id, then ! if it is playing and - if it is leaving.
 */
const shown = (rows: ReturnType<typeof wantedRows>) =>
  rows
    .map(({ track, playing, isLeaving }) => track.id + (playing ? '!' : '') + (isLeaving ? '-' : ''))
    .join(' ');

// With a playing and room for 3, the queue b, a, b, c, d adds b, passes over the repeated a and b,
// adds c and stops before d.
test('the playing track comes first, then each of the next ones once', () => {
  expect(shown(wantedRows(state('a', 'babcd'), 3))).toBe('a! b c');
  expect(shown(wantedRows(state(null, 'bc'), 3))).toBe('b c');
  expect(wantedRows(null, 3)).toEqual([]);
});

// First a goes back in at index 0, where it stood. Then a is wanted again and loses its mark,
// while d, at index 3, becomes the one that leaves.
test('a track leaves from where it stood, and stays when it is wanted again', () => {
  const before = wantedRows(state('a', 'bc'), 3);
  const skipped = mergeRows(before, wantedRows(state('b', 'cd'), 3));
  expect(shown(skipped)).toBe('a- b! c d');
  expect(shown(mergeRows(skipped, wantedRows(state('a', 'bc'), 3)))).toBe('a! b c d-');
  expect(shown(mergeRows(before, []))).toBe('a- b- c-');
});
