/*
 * Pins down how the clip in use is recognised although the relay reports only its name, the time
 * it was made and its output format. Each case varies one of these against a remembered origin, or
 * leaves the origin out.
 */
import { expect, test } from 'vitest';
import type { BrbClipView } from '#shared/contract/brbClips.ts';
import { isInUse, originOf, shelfClipInUse } from './clipInUse.ts';

/**
 * The output format a clip was made for; changing it stands for a remake.
 */
const made = { width: 1920, height: 1080, fps: 30, sampleRate: 48_000, channelCount: 2 };
const clip = { name: 'brb.mp4', at: 1000, made, ready: true };
const shelf = (...ids: string[]): BrbClipView[] =>
  ids.map(id => ({ id, name: 'brb.mp4', size: 1, at: 1, image: false }));

test('of two clips with one name, the one that was taken over is in use', () => {
  const origin = originOf('clip:b', clip);
  expect(shelfClipInUse(shelf('a', 'b'), origin, clip)).toBe('b');
  // OBS has another output, and the relay made it anew.
  const anew = { ...clip, at: 2000, made: { ...made, fps: 60 } };
  // A new time with a new format still counts as the same clip.
  expect(shelfClipInUse(shelf('a', 'b'), origin, anew)).toBe('b');
  // Somebody used another one elsewhere.
  expect(shelfClipInUse(shelf('a', 'b'), origin, { ...clip, at: 2000 })).toBe('');
  // Without an origin the name decides, and here only one clip has it.
  expect(shelfClipInUse(shelf('a'), null, clip)).toBe('a');
  expect(shelfClipInUse(shelf('a'), null, { ...clip, ready: false })).toBe('');
});

test('a template is in use with the texts that were taken over, not with those that were sent', () => {
  const origin = originOf('look:first', clip);
  expect(isInUse('look:first', origin, clip)).toBe(true);
  expect(isInUse('look:second', origin, clip)).toBe(false);
  // A new time with the same format means that something else was sent under that name.
  expect(isInUse('look:first', origin, { ...clip, at: 2000 })).toBe(false);
});
