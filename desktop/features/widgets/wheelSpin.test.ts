/*
 * Spins the wheel on a fake clock and logs its broadcasts and events in one list, in the order
 * they come. The frame with the winner goes out at once; the result follows 6300 ms later, 6000
 * for the turn and 300 at rest. Until then the wheel is busy, so a test that spins again must
 * first let that time pass.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { createWheel } from './wheelSpin.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp(items: object[] = []) {
  const told: object[] = [];
  const wheel = createWheel({
    store: {
      settings: { ...DEFAULTS.settings, wheel: { ...DEFAULTS.settings.wheel, items: items as never } },
    },
    broadcast: (type, frame) => void told.push({ type, ...frame }),
    emit: event => void told.push(event),
  });
  return { ...wheel, told: () => told.splice(0) };
}
const entry = (label: string, weight = 1) => ({ label, weight, color: '' });

test('the winner is sent at once, and told when the wheel has come to rest', () => {
  const { spin, isSpinning, told } = setUp([entry('A'), entry('B')]);
  const spun = spin(['Pizza', ' Pasta '], { user: 'Ann' });
  expect(spun).toMatchObject({
    ok: true,
    durationMs: 6000,
    winner: expect.stringMatching(/^(Pizza|Pasta)$/),
  });
  const [frame] = told() as [{ items: object[]; winnerIndex: number }];
  expect(frame.items).toEqual([entry('Pizza'), entry('Pasta')]);
  // The index must point into the list that was sent, as overlays land by it.
  expect(frame.items[frame.winnerIndex]).toMatchObject({ label: 'winner' in spun && spun.winner });
  // One millisecond short of the end: still busy, and no result told yet.
  vi.advanceTimersByTime(6299);
  expect([spin(), told()]).toEqual([{ ok: false, error: 'wheel is already spinning', isBusy: true }, []]);
  vi.advanceTimersByTime(1);
  expect(told()).toMatchObject([
    { type: 'wheel_result', user: 'Ann', wheelResult: 'winner' in spun && spun.winner },
  ]);
  expect(isSpinning()).toBe(false);
});

test('a heavier slice wins more often, and some entries are not on the wheel', () => {
  const { spin } = setUp([entry('Rare'), entry('Off', 0), entry(' '), entry('Common', 3)]);
  const random = vi.spyOn(Math, 'random');
  const wins = (at: number) => {
    // One mocked value is enough, because `spin` picks the winner before anything else could draw
    // a number.
    random.mockReturnValueOnce(at);
    // A single label is no wheel: the saved one turns.
    const spun = spin(['Alone', '']);
    vi.advanceTimersByTime(6300);
    return 'winner' in spun && spun.winner;
  };
  // The weights are 1 and 3, so Rare holds the first quarter. 0.24 * 4 is 0.96, within its 1; 0.26
  // * 4 is 1.04, which reaches Common.
  expect([0, 0.24, 0.26, 0.99].map(wins)).toEqual(['Rare', 'Rare', 'Common', 'Common']);
  random.mockRestore();
  const few = setUp([entry('A'), entry('Off', 0), entry('')]);
  expect(few.spin()).toEqual({ ok: false, error: 'the wheel needs at least 2 entries' });
});

test('a winner drawn elsewhere is shown, and no action answers', () => {
  const { reveal, told } = setUp();
  const names = ['Ann', 'Bob', 'Cleo'];
  // The index counts from 0, so 3 is past the end. The refusal leaves the wheel free for the next
  // call.
  expect(reveal(names, 3)).toEqual({ ok: false, error: 'the winner is not on the wheel' });
  expect(reveal(names, 2)).toMatchObject({ winner: 'Cleo' });
  vi.advanceTimersByTime(10_000);
  // Long after landing there is still only the frame, and no `wheel_result`.
  expect(told()).toMatchObject([{ type: 'wheelSpin', winnerIndex: 2 }]);
});
