/*
 * Tests two things: the step that updateStateOf gives for a status and its paused rules, and the
 * news functions, which choose popups, highlights and page badges. The news tests pass a fixed
 * time and their own list of entries, so neither the clock nor the real news can change a result.
 */
import { describe, expect, test } from 'vitest';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import { updateStateOf } from './updateState.ts';
import {
  markWhatsNewSeen,
  type NewsEntry,
  whatsNewForPage,
  whatsNewHighlights,
  whatsNewPopups,
} from './whatsNew.ts';

const HELD = [{ pause: 'tiktok', below: '2', why: '', known: true }];

// With version '' a held rule gives 'needed', since nothing newer is found yet; with version '2'
// the same rule leaves 'available' as it is.
test.each([
  [{ status: 'current', version: '' }, [], null],
  [{ status: 'current', version: '' }, HELD, 'needed'],
  [{ status: 'available', version: '2' }, HELD, 'available'],
  [{ status: 'downloading', version: '2' }, HELD, 'downloading'],
  [{ status: 'downloading', version: '2' }, [], null],
  [{ status: 'downloading', version: '2', updateAsked: true }, [], 'downloading'],
  [{ status: 'ready', version: '2' }, [], 'ready'],
  [{ status: 'error', version: '2' }, [], 'failed'],
  [{ status: 'store', version: '' }, [], null],
] as const)('the update card for %j with %j held back tells: %s', (app, paused, step) => {
  const updates = { app, rules: { paused, waiting: [] } } as unknown as UpdatesSnapshot;
  expect(updateStateOf(updates, { installing: false, installFailed: false })).toBe(step);
});

describe("what's new", () => {
  // A date alone parses as midnight UTC, so going back whole days and cutting the ISO text to ten
  // characters loses no hours.
  const NOW = Date.parse('2026-06-30');
  const DAY = 86_400_000;
  const entry = (id: string, daysAgo: number, rest: Partial<NewsEntry> = {}): NewsEntry => ({
    id,
    added: new Date(NOW - daysAgo * DAY).toISOString().slice(0, 10),
    kind: 'updated',
    title: id,
    body: '',
    app: { page: id },
    ...rest,
  });
  const NEWS = [
    entry('ancient', 120, { popup: true }),
    entry('old', 30),
    entry('small', 1, { minor: true, popup: true }),
    entry('redone', 2),
    entry('fresh', 3, { kind: 'new' }),
    entry('big', 4, { popup: true }),
    entry('card', 4, { popup: true, homeCard: true }),
  ];
  const state = (newsSeen: string[] = [], newsOpened: string[] = [], newsDismissed: string[] = []) => ({
    newsSeen,
    newsOpened,
    newsDismissed,
  });
  const ids = (entries: readonly NewsEntry[]) => entries.map(({ id }) => id);

  test('the dialog opens for what is worth it, until it was seen, opened or told on the home page', () => {
    // ancient is a popup too, but 120 days is too old; card is left to the home page.
    expect(ids(whatsNewPopups(state(), NOW, NEWS))).toEqual(['small', 'big']);
    // big was seen and small opened, so both drop out; card comes in because its home card was
    // dismissed.
    expect(ids(whatsNewPopups(state(['big@5'], ['small'], ['card']), NOW, NEWS))).toEqual(['card']);
  });

  test('the highlights begin with the most important, and are the newest once all was seen', () => {
    const first = whatsNewHighlights(state(), NOW, NEWS);
    // Five entries are from the last week but four are returned, and small, being minor, is the
    // one left out.
    expect([ids(first.entries), first.upToDate]).toEqual([['big', 'card', 'fresh', 'redone'], false]);
    // old@x has no number after the @, and still counts as seen.
    const seen = markWhatsNewSeen(['old@x'], ids(NEWS), NOW);
    const later = whatsNewHighlights(state(seen), NOW, NEWS);
    expect([ids(later.entries), later.upToDate]).toEqual([['small', 'redone', 'fresh', 'big'], true]);
    expect(whatsNewHighlights(state(), NOW + 400 * DAY, NEWS).entries).toHaveLength(4);
  });

  test('a page wears its badge for three weeks after it was first shown, or until it was opened', () => {
    const badge = (seen: string[], opened: string[] = []) =>
      whatsNewForPage('fresh', state(seen, opened), NOW, NEWS)?.id;
    expect(badge([])).toBe('fresh');
    // The three weeks run from the stamp, not from the day the entry was added: 20 days is within
    // the 21, 22 is past them.
    expect(badge([`fresh@${NOW - 20 * DAY}`])).toBe('fresh');
    expect(badge([`fresh@${NOW - 22 * DAY}`])).toBeUndefined();
    expect(badge([], ['fresh'])).toBeUndefined();
  });
});
