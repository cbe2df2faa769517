/*
 * Changes a random tree in place a thousand times and checks after each change that the writer's
 * joined pieces equal a fresh JSON.stringify. One writer serves all rounds of a run, so what it
 * kept from earlier rounds is tested too. The dice start from the same state in each run, so one
 * roll more or less changes everything after it.
 */
import { expect, it } from 'vitest';
import { createTreeWriter } from './treeWriter.ts';

/** The same numbers every time, so that a failure comes back. */
function createDice() {
  let state = 7;
  return (sides: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
}

it.each([2, 0])(
  'writes a tree that changes all the time as if it wrote it for the first time (%i blanks a step)',
  blanks => {
    const roll = createDice();

    function value(depth: number): unknown {
      if (depth > 4 || (depth > 1 && roll(3) === 0)) {
        // The long text has 3000 times 5 UTF-16 units, 15,000 in all and above the writer's 8,192,
        // so whatever holds it is kept member by member.
        return ['"\n😀x'.repeat(roll(4) ? 2 : 3000), roll(100), null, true, undefined][roll(5)];
      }
      const parts = Array.from({ length: 1 + roll(5) }, () => value(depth + 1));
      if (roll(2)) return parts.map(part => (roll(2) ? part : { id: `id${roll(4)}`, part }));
      return Object.fromEntries(parts.map(part => [`name${roll(8)}`, part]));
    }

    /** One thing somewhere in it, in place. */
    function change(tree: Record<string, unknown>) {
      const names = Object.keys(tree);
      // An empty list or object has no names; '0' then lets it gain a first member.
      const name = names[roll(names.length)] ?? '0';
      const part = tree[name];
      const isHolder = typeof part === 'object' && part !== null;
      if (isHolder && roll(4)) change(part as typeof tree);
      // A list becomes named members, or the other way round.
      else if (isHolder && roll(3)) tree[name] = Array.isArray(part) ? { ...part } : Object.values(part);
      else if (Array.isArray(tree) && roll(2)) tree.reverse();
      else if (!Array.isArray(tree) && roll(6) === 0) delete tree[name];
      else tree[name] = value(1 + roll(3));
    }

    const tree = { a: value(0), b: value(0), c: value(0) };
    const writer = createTreeWriter(() => undefined, { indented: blanks > 0 });
    for (let round = 0; round < 1000; round++) {
      change(tree);
      const written = Buffer.concat(writer.write(tree)).toString();
      // Only whether: the trees are too large to print.
      expect(written === JSON.stringify(tree, null, blanks), `round ${round}`).toBe(true);
    }
  },
);
