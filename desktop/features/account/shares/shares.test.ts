import { expect, test } from 'vitest';
import type { Members } from '#shared/settings/rules.ts';
import { forWeb, fromWeb } from './actions.ts';
import * as goalsTimers from './goalsTimers.ts';
import { decide } from './overlays/decide.ts';
import { stableHash } from './stableHash.ts';
import { entriesOf, mergeEntries } from './threeWay.ts';

test('of a setting that both sides changed, the newer one counts', () => {
  const agreed = { local: 'a', remote: 'a' };
  const sides = {
    here: 'a',
    there: 'a' as string | null,
    agreed: agreed as typeof agreed | undefined,
    changedHere: 0,
    changedThere: 0,
    allowEdits: true,
  };
  const cases: [verdict: string, changed: Partial<typeof sides>][] = [
    ['agree', {}],
    ['take', { there: 'b' }],
    ['send', { here: 'b' }],
    ['send', { here: 'b', there: 'c', changedHere: 5, changedThere: 4 }],
    ['take', { here: 'b', there: 'c', changedHere: 5, changedThere: 5 }],
    // The first meeting.
    ['take', { here: 'b', there: 'c', changedHere: 5, agreed: undefined }],
    ['send', { there: null, agreed: undefined }],
    ['leave', { there: null }],
    ['leave', { there: 'b', allowEdits: false }],
    ['send', { here: 'b', there: 'c', changedThere: 9, allowEdits: false }],
    // What the save made of the account's value.
    ['leave', { there: 'b', agreed: { local: 'a', remote: 'b' } }],
  ];
  for (const [verdict, changed] of cases) {
    expect(decide({ ...sides, ...changed }), JSON.stringify(changed)).toBe(verdict);
  }
  expect(stableHash({ a: 1, b: [{ c: 2, d: 3 }] })).toBe(stableHash({ b: [{ d: 3, c: 2 }], a: 1 }));
});

test('of a list that both sides changed, each keeps what it did', () => {
  const list = (text: string) => text.split(' ').map(entry => ({ id: entry[0], text: entry }));
  const agreed = entriesOf(list('a b c d e'));
  const merged = (kept: string, other: string, base = agreed) =>
    mergeEntries(list(kept), list(other), base)
      .map(item => (item as { text: string }).text)
      .join(' ');
  const cases: [merged: string, kept: string, other: string][] = [
    ['a b c d e x y', 'a b c d e x', 'a b c d e y'],
    ['a c e', 'a b c e', 'a c d e'],
    ['a1 b2 c1 d e', 'a1 b c1 d e', 'a b2 c2 d e'],
    // What was changed outlives its deletion elsewhere.
    ['b1 d e c1', 'b1 d e', 'a c1 d e'],
  ];
  for (const [result, kept, other] of cases) expect(merged(kept, other), result).toBe(result);
  expect(merged('a b1', 'b2 c', {})).toBe('a b1 c');
  const named = [{ name: 'constructor' }, { name: '__proto__' }, { name: '' }];
  expect(mergeEntries([], named, {}, 'name')).toEqual(named.slice(0, 2));
});

test('another PC’s own step waits here as it came, and goes back whole', () => {
  const http = { id: 'h', type: 'http', url: 'https://lamp.test' };
  const there = { items: [{ id: 'a', name: 'Lamp', events: [http] }], enabled: true };
  const web = forWeb(there) as typeof there;
  const here = fromWeb({ items: [{ id: 'own', events: [] }] }, web, { keepMissing: true });
  expect(here.items).toEqual([
    { id: 'a', name: 'Lamp', events: [{ id: 'h', type: 'http', pcOnly: true }] },
    { id: 'own', events: [] },
  ]);
  expect(forWeb(here)).toEqual(here);
  expect(fromWeb(there, forWeb(here)).items).toEqual([there.items[0], { id: 'own', events: [] }]);
  expect(fromWeb(there, 'nonsense')).toEqual({});

  // A share code that was imported twice, or came back from a friend.
  const lamp = { id: 'h', type: 'http', url: 'https://lamp.test/' };
  const twins = {
    items: [
      { id: 'a', name: 'Lamp', events: [lamp] },
      { id: 'b', name: 'Lamp (imported)', events: [{ ...lamp, url: 'https://other.test/' }] },
    ],
  };
  expect(fromWeb(twins, forWeb(twins))).toEqual(twins);
  expect(fromWeb({ items: [] }, forWeb(twins))).toEqual(forWeb(twins));

  // More than travels.
  const events = Array.from({ length: 201 }, (_, index) => ({ id: `s${index}`, type: 'wait' }));
  const many = { items: Array.from({ length: 501 }, (_, index) => ({ id: `a${index}`, events })) };
  const seen = forWeb(many) as typeof many;
  const back = fromWeb(many, { items: seen.items.slice(1) }) as typeof many;
  expect(back.items.map(({ id }) => id)).toEqual(many.items.slice(1).map(({ id }) => id));
  expect(back.items[0]!.events).toEqual(events);
});

test('goals and timers go on where they stand, whatever is changed elsewhere', () => {
  const goal = { id: 'g', title: 'Follows', target: 10, current: 12, completedAt: 5, createdAt: 1 };
  const idle = { id: 't', durationSec: 300, state: 'idle', endsAt: 0, remainingMs: 300_000 };
  const running = { ...idle, id: 'r', state: 'running', endsAt: 90_000 };
  const items = (section: unknown) => (section as { items: Members[] }).items;
  const goals = { items: [goal], overlay: { width: 1, gap: 2 }, other: 1 };

  const seen = goalsTimers.forWeb('goals', goals) as typeof goals;
  expect(items(seen)).toEqual([{ id: 'g', title: 'Follows', target: 10, createdAt: 1 }]);
  const web = {
    items: [
      { id: 'new', target: 3 },
      { ...items(seen)[0], target: 20 },
    ],
    overlay: { gap: 9 },
  };
  expect(goalsTimers.fromWeb('goals', goals, web, { now: 7 })).toEqual({
    items: [
      { id: 'new', target: 3, current: 0, completedAt: null, createdAt: 7 },
      { ...goal, target: 20, completedAt: null },
    ],
    overlay: { width: 1, gap: 9 },
    other: 1,
  });
  const longer = [idle, running].map(({ id }) => ({ id, durationSec: 60, state: 'finished' }));
  expect(items(goalsTimers.fromWeb('timers', { items: [idle, running] }, { items: longer }))).toEqual([
    { ...idle, durationSec: 60, remainingMs: 60_000 },
    { ...running, durationSec: 60 },
  ]);
  const many = Array.from({ length: 49 }, (_, index) => ({ id: `w${index}` }));
  const own = { items: [goal, { ...goal, id: 'second' }] };
  const met = goalsTimers.fromWeb('goals', own, { items: many }, { keepMissing: true });
  expect(items(met).map(({ id }) => id)).toEqual([...many.map(({ id }) => id), 'g']);

  expect(
    goalsTimers.snapshot({ goals, timers: { items: [running, { id: 'x', state: '?' }] } }, 100_000),
  ).toEqual({
    at: 100_000,
    goals: { g: { current: 12, completedAt: 5 } },
    timers: { r: { state: 'running', remainingMs: 0 }, x: { state: 'idle', remainingMs: 0 } },
  });
});
