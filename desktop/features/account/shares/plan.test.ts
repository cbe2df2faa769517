/*
 * Checks that PCs sharing one account end up with the same settings without losing an edit, and
 * that settings are merged part by part. A small simulated world drives the real ledger: PCs read,
 * merge and send in separate steps on a shared clock, so that another PC's write can fall in
 * between. Random histories are played in that world, then the PCs are brought online and left to
 * settle before the outcome is compared. Fixed cases cover a deletion in that world, and call the
 * planning, adopting and digest code directly.
 */
import fc from 'fast-check';
import { expect, test, vi } from 'vitest';
import { own } from '#shared/settings/rules.ts';
import { createLedger, FRESH_MS, type LedgerState, NO_SECTIONS } from './ledger.ts';
import { adoptOlder } from './overlays/older.ts';
import { digestOf } from './pieces.ts';
import { plan } from './plan.ts';
import { stableHash } from './stableHash.ts';

/**
 * Entries of `wheel.items` are known by their label, so a new weight is an edit of the same entry,
 * while a new label is another entry.
 */
const WHEEL = { items: [{ label: 'first', weight: 0 }], size: 0, sound: 0 };
type Wheel = typeof WHEEL;

function createMemory() {
  let state: LedgerState = NO_SECTIONS;
  return {
    now: () => state,
    change(next: Partial<LedgerState>) {
      state = { ...state, ...next };
    },
  };
}

/** Two PCs and an account that takes whatever it is sent, whoever has written meanwhile. */
function createWorld() {
  let now = 1000;
  // The ledger's times follow this world's clock. A later world takes the clock over, so an
  // earlier one has to be finished before the next is created.
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  const account = { wheel: undefined as Wheel | undefined, at: 0 };

  function createPc(installed = WHEEL) {
    const agreement = createMemory();
    // A new ledger over the same agreement: a restart loses what the ledger holds in itself, but
    // keeps what was written to the agreement.
    const start = () => createLedger({ agreement, defaults: () => WHEEL, isOverwritten: true });
    let ledger = start();
    let here = installed;
    /** Nobody had set anything in the account when this PC came. */
    let isUnused: boolean | undefined;
    let read: (typeof account & { when: number }) | null = null;
    let sent: { here: Wheel; there: Wheel } | null = null;

    // The account is overwritten at once, but the ledger hears the answer only in this PC's next
    // step. Until then the other PC may write over it, or a restart may lose the answer.
    function send(wheel: Wheel) {
      ledger.sending('wheel', here);
      Object.assign(account, { wheel, at: now });
      sent = { here, there: wheel };
    }
    function sync({ wheel, at }: typeof account) {
      // An empty account has nothing to merge with, so it gets the whole wheel without a plan.
      if (!wheel) return send(here);
      const next = ledger.plan('wheel', { here, there: wheel, changedThere: at, mayTake: true, isUnused });
      here = next.here as Wheel;
      ledger.agree('wheel', next, here);
      if (next.sends) send(next.there as Wheel);
    }
    const pc = {
      isOnline: true,
      wheel: () => here,
      edit(wheel: Wheel) {
        // Moves the clock on, so that two edits never share a time and the later one can be told.
        now++;
        here = wheel;
        ledger.look('wheel', here);
      },
      restart() {
        [read, sent, ledger] = [null, null, start()];
      },
      /** The next that it does about its account. Between two steps anything may happen. */
      step() {
        now += 10;
        // Being offline drops an unfinished read or send at each step. Edits made meanwhile still
        // reach the ledger through `edit`.
        if (!pc.isOnline) pc.restart();
        else if (sent) {
          ledger.sent('wheel', sent.there, { ...sent, changedThere: now, mayTake: true }, here);
          sent = null;
        } else if (!read || now - read.when > FRESH_MS) {
          // A copy of the account as it was now. Merging waits for the next step, so it may work
          // with values that are already out of date; beyond `FRESH_MS` they are read again
          // instead.
          read = { ...account, when: now };
          // Decided at the first read and kept through restarts: later the account holds what this
          // PC sent, which says nothing about how it was found. An empty account counts as
          // installed.
          isUnused ??= ledger.isAsInstalled('wheel', read.wheel ?? WHEEL);
        } else {
          sync(read);
          read = null;
        }
      },
    };
    return pc;
  }
  const wait = (ms: number) => {
    now += ms;
  };
  const world = {
    account,
    pcs: [createPc(), createPc()],
    wait,
    join(wheel: Wheel) {
      const pc = createPc(wheel);
      world.pcs.push(pc);
      return pc;
    },
  };
  return world;
}

/** What both hold once they have been online for a while. */
function settled({ pcs, wait }: ReturnType<typeof createWorld>) {
  for (const pc of pcs) pc.isOnline = true;
  // Far more than one exchange needs: four steps allow for a read, a merge and an answer, and
  // twelve rounds with two PCs take 12 × (80 + 10,000) ms, about two minutes of the world's time.
  for (let round = 0; round < 12; round++) {
    for (const pc of pcs) for (let step = 0; step < 4; step++) pc.step();
    wait(10_000);
  }
  return pcs.map(pc => pc.wheel());
}

/**
 * `pc` picks one of the first two PCs. `item`, from 0 to 9, is reused as a position, a value or a
 * choice of waiting time.
 */
const does = <const Name extends string>(...names: Name[]) =>
  fc.record({ does: fc.constantFrom(...names), pc: fc.nat(1), item: fc.nat(9) });
const history = fc.array(
  fc.oneof(
    { weight: 8, arbitrary: does('step') },
    { weight: 5, arbitrary: does('add', 'delete', 'change', 'move', 'size', 'sound') },
    { weight: 2, arbitrary: does('leave', 'return', 'restart', 'wait') },
  ),
  { maxLength: 60 },
);

type Steps = typeof history extends fc.Arbitrary<infer Value> ? Value : never;

/** Answers by entry or member on which PCs it was touched, and what it was each time. */
function live({ pcs, wait }: ReturnType<typeof createWorld>, steps: Steps) {
  const touched = new Map<string, { by: Set<number>; values: unknown[] }>();
  for (const [count, { does, ...step }] of steps.entries()) {
    const pc = pcs[step.pc]!;
    const wheel = pc.wheel();
    const { items } = wheel;
    // The `max` avoids a remainder by zero on an empty list. With three entries, `item` 7 gives
    // index 1.
    const index = step.item % Math.max(1, items.length);
    // A new label is the number of the step, so no two additions in a history collide. On an empty
    // list `item` is undefined, and deleting, moving or changing is skipped.
    const item = does === 'add' ? { label: `${count}`, weight: 0 } : items[index];
    // Notes the edit under a label or member name before making it. A move isn't noted, since it
    // changes no value that the tests compare by name.
    const touch = (name: string, value: unknown, edited: Partial<Wheel>) => {
      const { by, values } = touched.get(name) ?? { by: new Set(), values: [] };
      touched.set(name, { by: by.add(step.pc), values: [...values, value] });
      pc.edit({ ...wheel, ...edited });
    };
    if (does === 'step') pc.step();
    else if (does === 'wait') wait([500, 3000, 60_000][step.item % 3]!);
    else if (does === 'restart') pc.restart();
    else if (does === 'leave' || does === 'return') pc.isOnline = does === 'return';
    else if (does === 'size' || does === 'sound') touch(does, step.item % 3, { [does]: step.item % 3 });
    else if (!item) continue;
    else if (does === 'add') touch(item.label, 0, { items: items.toSpliced(index, 0, item) });
    else if (does === 'delete') touch(item.label, undefined, { items: items.toSpliced(index, 1) });
    else if (does === 'move') pc.edit({ ...wheel, items: [...items.toSpliced(index, 1), item] });
    else {
      const weight = step.item % 3;
      touch(item.label, weight, { items: items.with(index, { ...item, weight }) });
    }
  }
  return touched;
}

test('whatever two PCs do and when, both end alike, and nothing is lost that somebody did', () => {
  fc.assert(
    fc.property(history, steps => {
      const world = createWorld();
      // Both PCs meet the account before the history starts, so that what follows tests edits and
      // not the first meeting.
      settled(world);
      const touched = live(world, steps);
      const [desk, laptop] = settled(world);
      const { account } = world;
      expect(laptop).toEqual(desk);
      expect(account.wheel).toEqual(desk);
      const labels = desk!.items.map(({ label }) => label);
      expect(new Set(labels).size).toBe(labels.length);
      // One flat record of members and of weights by label. A deleted entry is missing from it and
      // reads as undefined, which is also what `live` notes for a deletion.
      const last = {
        ...desk,
        ...Object.fromEntries(desk!.items.map(({ label, weight }) => [label, weight])),
      };
      // Where both PCs touched a part, any value that either gave it will do. The name is in that
      // list to show up in a failure; it can't match, as the values are numbers or undefined.
      for (const [name, { by, values }] of touched) {
        // Whoever touched it alone finds it as they left it.
        if (by.size === 1) expect([name, own(last, name)]).toEqual([name, values.at(-1)]);
        else expect([name, ...values]).toContain(own(last, name));
      }
    }),
    { numRuns: 500 },
  );
});

test('a PC that comes with a set-up of its own changes nothing, and adds what only it has', () => {
  fc.assert(
    fc.property(history, steps => {
      // The same history without the newcomer shows which entries should be there in the end.
      const alone = createWorld();
      settled(alone);
      live(alone, steps);
      const [before] = settled(alone);

      const world = createWorld();
      settled(world);
      const touched = live(world, steps);
      /** Of what one has deleted and another one changed, either may hold. */
      const labels = (wheel: Wheel | undefined) =>
        wheel!.items
          .map(({ label }) => label)
          .filter(label => touched.get(label)?.by.size !== 2)
          .toSorted();
      const { wheel } = world.account;
      // An account that is still as installed counts as unused, which is a different case: there
      // the newcomer's set-up needn't give way.
      fc.pre(wheel !== undefined && JSON.stringify(wheel) !== JSON.stringify(WHEEL));
      const ofLaptop = { label: 'of the laptop', weight: 9 };
      // The history only sets values from 0 to 2, so a 9 found at the end can only have come from
      // the newcomer.
      const items = wheel!.items.map(item => ({ ...item, weight: 9 }));
      // The single step makes the newcomer read the account now, before the other PCs have
      // finished sending their changes.
      world.join({ items: [...items, ofLaptop], size: 9, sound: 9 }).step();
      const wheels = settled(world);
      expect(wheels).toEqual(Array(3).fill(world.account.wheel));
      expect(labels(wheels[0])).toEqual([...labels(before), ofLaptop.label].toSorted());
      const { items: all, ...members } = wheels[0]!;
      expect(all.filter(({ weight }) => weight === 9)).toEqual([ofLaptop]);
      expect(Object.values(members)).not.toContain(9);
    }),
    { numRuns: 500 },
  );
});

test('what was deleted stays deleted, also when both PCs come back at the same moment', () => {
  const world = createWorld();
  const [desk, laptop] = world.pcs as [(typeof world.pcs)[0], (typeof world.pcs)[0]];
  const items = (...labels: string[]) => labels.map(label => ({ label, weight: 1 }));
  desk.edit({ ...WHEEL, items: items('first', 'second') });
  settled(world);
  desk.edit({ ...WHEEL, items: items('first', 'desk') });
  laptop.edit({ ...WHEEL, items: items('laptop', 'first', 'second') });
  // Taking turns puts each PC's reads and writes between those of the other.
  for (const pc of [desk, laptop, desk, laptop]) pc.step();
  // `second` was agreed on before, so its absence on the desk is a deletion and its presence on
  // the laptop is no addition. Both new entries keep their places around `first`.
  const both = { ...WHEEL, items: items('laptop', 'first', 'desk') };
  expect(settled(world)).toEqual([both, both]);
});

test('of each part, what somebody has set or changed counts', () => {
  const before = { size: 1, sound: 'a', items: ['kept', 'lost'], look: { color: 'red', wide: true } };
  type Section = typeof before;
  // Sides give only the members that differ from `before`, and `both` is what the two should hold
  // afterwards. `Lost` and `lost` share one name, so the last case pits a rewording against a
  // deletion, and the rewording stays.
  const cases: [sides: Partial<Record<'here' | 'there' | 'both', object>>, terms?: object][] = [
    [{ there: { size: 2 }, both: { size: 2 } }],
    [{ here: { size: 2 }, there: { sound: 'b' }, both: { size: 2, sound: 'b' } }],
    [{ here: { size: 2 }, there: { size: 3 }, both: { size: 3 } }],
    [{ here: { size: 2 }, there: { size: 3 }, both: { size: 2 } }, { changedThere: 4 }],
    [
      {
        here: { look: { color: 'blue', wide: true } },
        there: { look: { color: 'red', wide: false } },
        both: { look: { color: 'blue', wide: false } },
      },
    ],
    [
      {
        here: { items: ['kept'] },
        there: { items: ['new', 'kept', 'lost'] },
        both: { items: ['new', 'kept'] },
      },
    ],
    [
      {
        here: { items: ['lost', 'kept'] },
        there: { items: ['kept', 'lost', 'new'] },
        both: { items: ['lost', 'new', 'kept'] },
      },
    ],
    // Each has worded one anew.
    [{ here: { items: ['a', 'lost'] }, there: { items: ['kept', 'b'] }, both: { items: ['a', 'b'] } }],
    [{ here: { items: ['Lost', 'kept'] }, there: { items: ['kept'] }, both: { items: ['Lost', 'kept'] } }],
  ];
  for (const [{ here, there, both }, terms] of cases) {
    const next = plan('polls', {
      here: { ...before, ...here },
      there: { ...before, ...there },
      agreed: digestOf(before, 'polls'),
      // Times matter only where both sides changed the same part. At 5 against 5 the account's
      // size 3 wins; with `changedThere` at 4 this PC's size 2 does.
      changedHere: () => 5,
      changedThere: 5,
      ...terms,
    });
    const expected: Section = { ...before, ...both };
    expect([next.here, next.there], JSON.stringify([here, there])).toEqual([expected, expected]);
  }

  // With changes from elsewhere switched off, what is new there waits, and is not undone.
  const sides = { changedHere: () => 5, changedThere: 9, agreed: digestOf(before, 'polls') };
  const here = { ...before, size: 2, items: ['kept', 'lost', 'here'] };
  const there = { ...before, sound: 'b', items: ['there', 'kept'] };
  // This PC's size and new entry go out, while its own value stays as it is, even with `lost`
  // already deleted in the account.
  const closed = plan('polls', { ...sides, here, there, mayTake: false });
  expect(closed).toMatchObject({ here, there: { size: 2, sound: 'b', items: ['there', 'kept', 'here'] } });
  // The first plan's result takes the place of both sides. Once taking is allowed, this PC only
  // catches up and has nothing left to send.
  const later = plan('polls', { ...sides, ...closed });
  expect(later).toMatchObject({ here: closed.there, there: closed.there, sends: false });
});

test('what an older version had agreed on still holds', () => {
  const list = (...ids: string[]) => ({ items: ids.map(id => ({ id })) });
  const [base, here, there] = [list('a', 'b'), list('a', 'b'), list('b', 'c')];
  const ledger = createLedger({
    agreement: createMemory(),
    defaults: () => list(),
    isOverwritten: true,
  });
  const hash = stableHash(base);
  // Only `here` still matches its old hash, and one side is enough to recover what was agreed. So
  // `a` counts as deleted there and `c` as added, rather than `a` as something that only this PC
  // has.
  adoptOlder(ledger, { base: { goals: { local: hash, remote: hash } } }, 'goals', here, there);
  const next = ledger.plan('goals', { here, there, changedThere: 1, mayTake: true });
  expect(next.here).toEqual(there);
});

test('one word that a list holds thousands of times holds nothing up', () => {
  // Measures this thread's processor time in microseconds, so other work on the machine doesn't
  // count. Were the count for a repeated word not remembered, finding free names would take about
  // 200 million tries for 20,000 words.
  const start = process.threadCpuUsage();
  expect(digestOf('a,'.repeat(20_000), 'tts.twitch.blockedWords')).toHaveLength(20_000);
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(1000);
});
