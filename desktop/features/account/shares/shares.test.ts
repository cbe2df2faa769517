/*
 * Puts sections through forWeb, which makes the form that travels, and through fromWeb, which
 * joins such a form with the section held here. Tests feed fromWeb what forWeb gave, sometimes
 * edited in between, so the expected values show which members come from the web and which stay as
 * they are here. All of it is plain data, and times are passed in as numbers.
 */
import { expect, test } from 'vitest';
import type { Members } from '#shared/settings/rules.ts';
import { forWeb, fromWeb } from './actions.ts';
import * as goalsTimers from './goalsTimers.ts';

test('another PC’s own step waits here as it came, and goes back whole', () => {
  const http = { id: 'h', type: 'http', url: 'https://lamp.test' };
  const there = { items: [{ id: 'a', name: 'Lamp', events: [http] }], enabled: true };
  const web = forWeb(there) as typeof there;
  // With no items here, nothing can supply the url, so the step stays as a pcOnly entry.
  const here = fromWeb({ items: [] }, web);
  expect(here.items).toEqual([{ id: 'a', name: 'Lamp', events: [{ id: 'h', type: 'http', pcOnly: true }] }]);
  expect(forWeb(here)).toEqual(here);
  // Where the whole step is still held, its url comes back.
  expect(fromWeb(there, forWeb(here)).items).toEqual(there.items);
  expect(fromWeb(there, 'nonsense')).toEqual({});

  // A share code that was imported twice, or came back from a friend.
  const lamp = { id: 'h', type: 'http', url: 'https://lamp.test/' };
  // Both steps have the id 'h', so a lookup by step id alone would give one lamp the other's url.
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
  // Only a0 is removed on the web. The result has to run from a1 to a500, so an item past the
  // limit isn't mistaken for a deleted one.
  const back = fromWeb(many, { items: seen.items.slice(1) }) as typeof many;
  expect(back.items.map(({ id }) => id)).toEqual(many.items.slice(1).map(({ id }) => id));
  expect(back.items[0]!.events).toEqual(events);
});

test('goals and timers go on where they stand, whatever is changed elsewhere', () => {
  const goal = {
    id: 'g',
    title: 'Follows',
    target: 10,
    current: 12,
    completedAt: 5,
    targetBefore: 5,
    createdAt: 1,
  };
  const idle = { id: 't', durationSec: 300, state: 'idle', endsAt: 0, remainingMs: 300_000 };
  const running = { ...idle, id: 'r', state: 'running', endsAt: 90_000 };
  const items = (section: unknown) => (section as { items: Members[] }).items;
  const goals = { items: [goal], overlay: { width: 1, gap: 2 }, other: 1 };

  const seen = goalsTimers.forWeb('goals', goals) as typeof goals;
  // "Raise target" has raised it in this stream.
  expect(items(seen)).toEqual([{ id: 'g', title: 'Follows', target: 5, createdAt: 1 }]);
  const web = {
    items: [
      { id: 'new', target: 3 },
      { ...items(seen)[0], target: 20 },
    ],
    overlay: { gap: 9 },
  };
  // Target 20 differs from the 5 that was shown, so it counts as a change: targetBefore is
  // cleared, and the goal is open again at 12 of 20. The 7 becomes createdAt of the new goal.
  // Width and other, which the web left out, stay.
  expect(goalsTimers.fromWeb('goals', goals, web, 7)).toEqual({
    items: [
      { id: 'new', target: 3, current: 0, completedAt: null, createdAt: 7 },
      { ...goal, target: 20, targetBefore: 0, completedAt: null },
    ],
    overlay: { width: 1, gap: 9 },
    other: 1,
  });
  // The target comes back as the 5 that was shown, so the raised 10 must survive a new title.
  const renamed = { items: [{ ...items(seen)[0], title: 'Followers' }] };
  expect(items(goalsTimers.fromWeb('goals', goals, renamed))).toEqual([{ ...goal, title: 'Followers' }]);

  // It has stopped by itself. Whoever switches it off elsewhere finds it so.
  const stopped = { items: [{ ...goal, onReached: 'stop', enabled: false }] };
  const shared = goalsTimers.forWeb('goals', stopped) as typeof stopped;
  expect(shared.items[0]!.enabled).toBe(true);
  // The enabled: true that comes back unchanged must not start the stopped goal again.
  expect(goalsTimers.fromWeb('goals', stopped, shared)).toEqual(stopped);
  const off = { items: [{ ...shared.items[0]!, enabled: false }] };
  expect(goalsTimers.forWeb('goals', goalsTimers.fromWeb('goals', stopped, off))).toEqual(off);

  // Only the duration counts from elsewhere, not the state: the idle timer gets 60 × 1000 ms left,
  // the running one keeps its endsAt.
  const longer = [idle, running].map(({ id }) => ({ id, durationSec: 60, state: 'finished' }));
  expect(items(goalsTimers.fromWeb('timers', { items: [idle, running] }, { items: longer }))).toEqual([
    { ...idle, durationSec: 60, remainingMs: 60_000 },
    { ...running, durationSec: 60 },
  ]);
  // The timer ended at 90,000, so at 100,000 it has 0 left, not -10,000. An unknown state is read
  // as idle.
  expect(
    goalsTimers.snapshot({ goals, timers: { items: [running, { id: 'x', state: '?' }] } }, 100_000),
  ).toEqual({
    at: 100_000,
    goals: { g: { current: 12, completedAt: 5 } },
    timers: { r: { state: 'running', remainingMs: 0 }, x: { state: 'idle', remainingMs: 0 } },
  });
});
