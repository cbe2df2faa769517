/*
 * Checks which lines `labelLines` yields and how they are worded, and how `withAmountBehind`
 * treats names. The helper `texts` lays changes over the default settings and joins the three
 * parts of each line with `|`, so the expectations show where the value begins and ends.
 */
import { expect, test } from 'vitest';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { type Labels, type LabelValues, labelLines, withAmountBehind } from './lines.ts';

const { labels: defaults } = DEFAULTS.settings;
const timer = { name: 'Break', state: 'paused', remainingMs: 65_000 } as StreamTimerView;

function texts(change: Partial<Labels>, values: Partial<LabelValues> = {}, only: string | null = null) {
  const all = { labels: {}, timers: [], clockOffset: 0, ...values };
  return labelLines({ ...defaults, ...change }, all, only, text => `${text}!`).map(({ parts }) =>
    parts.join('|'),
  );
}
/**
 * Ids count from `c0`, so the third line is addressed as `custom-c2`.
 */
const custom = (...lines: string[]) => lines.map((text, index) => ({ id: `c${index}`, text, show: true }));

test('a label shows once somebody has done the thing, a counter at once, a timer while there is one', () => {
  const show = { latestFollow: true, latestSub: true, sessionSubs: true, timer: true } as Labels['show'];
  expect(texts({ show })).toEqual(['Subs today: |0|!']);
  // `$&` would be expanded by a string replacement; here it has to come out literally.
  const labels = { latestFollow: '$& {value}', latestSub: 'Ann', sessionSubs: 3 };
  // `Newest` lacks `{value}` and so becomes a prefix, while an empty template leaves the bare
  // value.
  const templates = { ...defaults.templates, latestSub: 'Newest', sessionSubs: '' };
  expect(texts({ show, templates }, { labels, timers: [timer] })).toEqual([
    'Latest follow: |$& {value}|!',
    'Newest: |Ann|',
    '|3|',
    'Timer: |01:05|!',
  ]);
  expect(texts({ show }, { labels }, 'latestSub')).toEqual(['Latest sub: |Ann|!']);
  // A label named by the address still needs a value.
  expect(texts({ show }, { labels }, 'latestRaid')).toEqual([]);
  expect(texts({ overlay: { ...defaults.overlay, showLabelNames: false }, show }, { labels })).toEqual([
    ...['|$& {value}|', '|Ann|', '|3|'],
  ]);
});

test('a line of the streamer shows unless everything that it waits for is missing', () => {
  const own = {
    show: {} as Labels['show'],
    custom: custom('Thanks {latestSub} {typo}', 'Back in {timer}', 'Hi!'),
  };
  // `{typo}` is no label and doesn't count, so the first line waits for `latestSub` alone and is
  // left out.
  expect(texts(own)).toEqual(['|Hi!|']);
  expect(texts(own, { labels: { latestSub: 'Ann' }, timers: [timer] })).toEqual([
    ...['|Thanks Ann {typo}|', '|Back in 01:05|', '|Hi!|'],
  ]);
  expect(texts(own, {}, 'custom-c2')).toEqual(['|Hi!|']);
  expect(texts(own, { labels: { latestSub: 'ליה' } })[0]).toBe('|\u200eThanks \u2068ליה\u2069 {typo}|');
});

test('an amount stays behind a name that is read from right to left', () => {
  // Only the last brackets count as the amount, so `(VIP)` stays with the name. Without brackets
  // at the end, nothing changes.
  expect(['Ann (1500)', 'ליה (x5)', 'ليلى (VIP) ($5.00)', 'ليلى'].map(withAmountBehind)).toEqual([
    'Ann (1500)',
    '\u2068ליה\u2069 (x5)',
    '\u2068ليلى (VIP)\u2069 ($5.00)',
    'ليلى',
  ]);
});
