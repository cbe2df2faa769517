/*
 * Tests the news functions with a fixed time and made-up entries: how the id@time marks are
 * written and read, and which highlights, popups and page badges follow from them.
 */
import { expect, test } from 'vitest';
import {
  isWhatsNewFresh,
  markWhatsNewSeen,
  type NewsEntry,
  seenMap,
  whatsNewForPage,
  whatsNewHighlights,
  whatsNewPopups,
} from './whatsNew.ts';

const DAY = 86_400_000;
const NOW = Date.parse('2027-06-30');
const entry = (id: string, daysAgo: number, fields: Partial<NewsEntry> = {}): NewsEntry => ({
  id,
  added: new Date(NOW - daysAgo * DAY).toISOString().slice(0, 10),
  kind: 'updated',
  title: id,
  body: '',
  app: { page: id },
  ...fields,
});
const NOTHING = { newsSeen: [], newsOpened: [], newsDismissed: [] };
const ids = (entries: readonly NewsEntry[]) => entries.map(({ id }) => id);

test('an entry is marked once, and a list that was edited by hand does no harm', () => {
  // a keeps its first time, 5; only b gets the 9.
  expect(markWhatsNewSeen(['a@5'], ['a', 'b'], 9)).toEqual(['a@5', 'b@9']);
  // The id ends at the last @, so a@b@7 is a@b with 7. A mark without an id or an @ is dropped,
  // and a time that is no number becomes 0.
  expect([...seenMap(['@5', 'none', 'a@b@7', 'c@soon'])]).toEqual([
    ['a@b', 7],
    ['c', 0],
  ]);
});

test('highlights are the unseen ones of the last week, the weightiest first; else the newest', () => {
  const news = [
    entry('minor', 1, { minor: true }),
    entry('better', 2),
    entry('new', 3, { kind: 'new' }),
    entry('old', 8, { popup: true }),
    entry('ancient', 91, { popup: true }),
  ];
  // old is 8 days, one too many for the week. Among the rest weight beats age: minor is the
  // newest, yet comes last.
  expect(ids(whatsNewHighlights(NOTHING, NOW, news).entries)).toEqual(['new', 'better', 'minor']);
  const seen = { ...NOTHING, newsSeen: ['minor@1', 'better@1', 'new@1'] };
  const { entries, upToDate } = whatsNewHighlights(seen, NOW, news);
  // old was never seen, but it lies outside the week, so this still counts as up to date.
  expect([ids(entries), upToDate]).toEqual([['minor', 'better', 'new', 'old'], true]);

  // Told by a card of the home page, unless that was closed.
  const popups = [entry('old', 8, { popup: true }), entry('card', 2, { popup: true, homeCard: true })];
  // Popups reach back further than the highlights' week: old still opens at 8 days.
  expect(ids(whatsNewPopups(NOTHING, NOW, popups))).toEqual(['old']);
  expect(ids(whatsNewPopups({ ...seen, newsDismissed: ['card'] }, NOW, popups))).toEqual(['old', 'card']);
});

test('a page is marked for three weeks after that was noticed, or until it is opened', () => {
  // Older than three weeks, yet badged while it has no mark, because the time runs from the mark.
  const news = [entry('sounds', 30)];
  const badge = (state: object) => Boolean(whatsNewForPage('sounds', { ...NOTHING, ...state }, NOW, news));
  expect([
    badge({}),
    badge({ newsSeen: [`sounds@${NOW - 20 * DAY}`] }),
    badge({ newsSeen: [`sounds@${NOW - 22 * DAY}`] }),
    badge({ newsOpened: ['sounds'] }),
  ]).toEqual([true, true, false, false]);
  expect([isWhatsNewFresh('sounds', NOW, news), isWhatsNewFresh('gone', NOW, news)]).toEqual([false, false]);
});
