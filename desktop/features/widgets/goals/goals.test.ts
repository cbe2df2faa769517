/*
 * Drives the goals with made-up events and checks both the counters and the exact order of what is
 * saved, broadcast, emitted and run. The setup writes all of these into one array of strings,
 * which each reading empties, so an expectation covers only what happened since the last one. Time
 * is faked, so moments of completion can be compared exactly. The goals under test are the very
 * objects in the settings, which is why their counts can be read straight from them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import type { Goal } from '#shared/settings/goals.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event } from '../../../../test/hub.ts';
import { createGoals } from './index.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A streamer's goals, and everything that they say and do, in order. */
function setUp(...wanted: Partial<Goal>[]) {
  const told: string[] = [];
  const settings = structuredClone(DEFAULTS.settings);
  const goals = createGoals({
    store: { settings, persist: () => void told.push('saved'), persistSoon() {} },
    // Written out as text at once, because the goal is changed in place and would later show a
    // newer count.
    broadcast: (type, frame) => void told.push(`${type} ${'goal' in frame ? frame.goal.current : ''}`),
    emit: ({ type, user, current, percent, delta }) =>
      void told.push(`${type} ${current} (${percent} %) by ${delta} from ${user || 'nobody'}`),
    runAction: (id, { current }) => void told.push(`action ${id} at ${current}`),
  });
  // Creating returns the stored object itself, not a copy, so later changes show up here.
  const made = wanted.map(fields => goals.create(fields)!);
  // Creating a goal saves and broadcasts too; that is dropped, so that tests start with nothing
  // told.
  told.length = 0;
  return {
    ...goals,
    made,
    settings,
    // Reading empties the record.
    told: () => told.splice(0),
    counts: () => made.map(({ current }) => current),
  };
}

test('each event moves the goals that it belongs to, by what it is worth', () => {
  const types = ['follows', 'subs', 'gift_subs', 'bits', 'donations', 'tiktok_coins', 'likes', 'shares'];
  const worth = (type: string, fields: Partial<PlatformEvent> = {}, platform = 'any') => {
    // Every call makes a new set of one goal for each type, so counts never carry over between the
    // cases.
    const { processEvent, made } = setUp(
      ...[...types, 'channel_points', 'viewers', 'custom'].map(name => ({ type: name, platform }) as never),
    );
    processEvent(event(type, fields));
    // Only goals that moved are returned, which also proves that the others stayed at zero.
    return Object.fromEntries(made.flatMap(goal => (goal.current ? [[goal.type, goal.current]] : [])));
  };
  expect(worth('follow', { anonymous: true, user: null })).toEqual({ follows: 1 });
  expect(worth('sub', { isResub: true })).toEqual({ subs: 1 });
  expect(worth('member_milestone', { platform: 'youtube' })).toEqual({ subs: 1 });
  // A gift of five moves two goals, as the gifted subs are subs as well.
  expect(worth('gift', { giftCount: 5 })).toEqual({ subs: 5, gift_subs: 5 });
  // The other side of the same gift.
  expect(worth('sub', { isGift: true })).toEqual({});
  expect(worth('gift', { platform: 'tiktok', coins: 12, repeatCount: 12 })).toEqual({ tiktok_coins: 12 });
  expect(worth('cheer', { value: '250' })).toEqual({ bits: 250 });
  // An amount that isn't finite must not reach a counter, where no later event could bring it back
  // to a usable number.
  expect(worth('cheer', { value: 'Infinity' })).toEqual({});
  expect(worth('like', { platform: 'tiktok', value: 15 })).toEqual({ likes: 15 });
  // The count of new likes wins over the event's own value.
  expect(worth('like', { platform: 'tiktok', value: 15, newLikes: 300 })).toEqual({ likes: 300 });
  // Zero is a number too, so it doesn't fall back to the 15.
  expect(worth('like', { platform: 'tiktok', value: 15, newLikes: 0 })).toEqual({});
  expect(worth('reward', { rewardCost: 300 })).toEqual({ channel_points: 300 });
  const tip = { platform: 'kofi', value: '1,234.50 USD' } as const;
  const superChat = { platform: 'youtube', amountMicros: 5_000_000 } as const;
  expect(worth('kofi_tip', tip)).toEqual({ donations: 1234.5 });
  // Donations count in dollars, so 3000 yen add 20.1 and not 3000.
  expect(worth('kofi_tip', { ...tip, value: '3000.00 JPY' })).toEqual({ donations: 20.1 });
  // A goal bound to one platform ignores a tip from another, however much it is worth.
  expect([worth('kofi_tip', tip, 'youtube'), worth('kofi_tip', tip, 'twitch')]).toEqual([{}, {}]);
  expect(worth('superchat', superChat, 'youtube')).toEqual({ donations: 5 });
  expect(worth('superchat', superChat, 'kofi')).toEqual({});
  expect(worth('tip', { platform: 'kick', amount: 5, currency: 'USD' }, 'kick')).toEqual({ donations: 5 });
});

test('a goal that is reached tells so in order, runs its action, and goes on as it was told to', () => {
  // The default target is 10, so a single follow from 9 reaches it.
  const nine = { current: 9, onReachedActionId: 'party' };
  const reach = (goal: Partial<Goal>) => {
    const { processEvent, made, told } = setUp({ ...nine, ...goal });
    processEvent(event('follow'));
    return {
      said: told(),
      goal: made[0]!,
      again() {
        processEvent(event('follow'));
        return told();
      },
    };
  };
  const { said, goal } = reach({ onReached: 'reset' });
  // The listeners hear of the goal at 10 before the reset brings it to 0. Going on any earlier
  // would hand the action a count of 0.
  expect(said).toEqual([
    'saved',
    'goalUpdate 10',
    'goal_progress 10 (100 %) by 1 from Alice',
    'goal_complete 10 (100 %) by 1 from Alice',
    'action party at 10',
    'saved',
    'goalUpdate 0',
  ]);
  expect(goal).toMatchObject({ current: 0, completedAt: null });

  const kept = reach({ onReached: 'keep' });
  // Already completed, so the second follow is progress only: no completion, no immediate save,
  // and the percentage stays at 100.
  expect(kept.again()).toEqual(['goalUpdate 11', 'goal_progress 11 (100 %) by 1 from Alice']);
  // The target grows from 10 by 50 and the count stays, so 10 of 60 is open again.
  expect(reach({ onReached: 'increase', onReachedValue: 50 }).goal).toMatchObject({
    target: 60,
    current: 10,
    completedAt: null,
  });
  // The completion time is kept here; it tells a goal that stopped itself from one that was paused
  // by hand.
  const stopped = reach({ onReached: 'stop' });
  expect(stopped.goal).toMatchObject({ enabled: false, current: 10, completedAt: expect.any(Number) });
  expect(stopped.again()).toEqual([]);
});

test('only support that crosses the target completes a goal', () => {
  const { made, update, reset, adjust, processEvent, told } = setUp({ title: 'Follower Goal' });
  const [goal] = made as [Goal];
  // The id and the completion time sent along are ignored. 12 of 10 is complete, so the time is
  // set to now, but an edit announces nothing.
  update(goal.id, { current: 12, id: 'other', completedAt: 5 });
  expect(goal.completedAt).toBe(Date.now());
  processEvent(event('follow'));
  // Found by title, whatever its case and outer blanks. The follow made it 13, so this leaves 8
  // and takes the completion back.
  adjust(' follower goal ', -5);
  expect(goal).toMatchObject({ current: 8, completedAt: null });
  expect(told().join()).not.toContain('goal_complete');
  // "two" is no number and counts as 1, from 8 to 9; the next step to 10 completes the goal.
  adjust(goal.id, 'two', { user: 'Mod' });
  adjust(goal.id, 1);
  expect(told()).toContain('goal_complete 10 (100 %) by 1 from nobody');
  // The count stops at 0, while the event still tells the full -99 that was asked for.
  adjust(goal.id, -99);
  expect(told()).toContain('goal_progress 0 (0 %) by -99 from nobody');
  // A change of zero ends before anything is saved or shown. An empty name must find no goal, not
  // even one with an empty title.
  adjust(goal.id, 0);
  expect([told(), adjust('', 1), adjust('nothing', 1), reset('nothing')]).toEqual([[], null, null, null]);
});

test('viewer goals follow the live counts, of one platform or of all', () => {
  const all = { type: 'viewers', target: 60, onReached: 'reset' } as const;
  const { setViewerCount, counts, told } = setUp(all, { ...all, platform: 'kick' });
  setViewerCount('twitch', 40);
  told();
  setViewerCount('TikTok', 25);
  expect(counts()).toEqual([65, 0]);
  // 40 and 25 pass the target of 60. No progress is told, and "reset" is not carried out: the
  // count stays at 65.
  expect(told()).toEqual(['saved', 'goalUpdate 65', 'goal_complete 65 (100 %) by 0 from nobody']);
  // No number counts as no viewers, which leaves the 25 of the other platform.
  setViewerCount('twitch', Number.NaN);
  expect(counts()).toEqual([25, 0]);
});

test('a new stream resets what asked for it; switched off, nothing moves', () => {
  const { processEvent, beginStream, counts, settings, made } = setUp(
    { current: 5, resetOnStreamOnline: true },
    { current: 5 },
  );
  // With goals switched off as a whole, neither a new stream nor a follow touches a count.
  settings.goals.enabled = false;
  beginStream([]);
  processEvent(event('follow'));
  expect(counts()).toEqual([5, 5]);
  settings.goals.enabled = true;
  made[1]!.enabled = false;
  // Counted before the stream is known to run: 5 becomes 7 with both follows, the reset takes it
  // to 0, and this one is counted again for 1. The next follow makes it 2.
  const early = event('follow');
  for (const follow of [event('follow'), early]) processEvent(follow);
  // It came ahead of the news that the stream runs.
  beginStream([early]);
  processEvent(event('follow'));
  expect(counts()).toEqual([2, 5]);
  // As a restore or the account does it.
  settings.goals = { ...settings.goals, items: [{ ...made[0]!, current: 3 }] };
  // The settings now hold a copy, so this fails if the goals keep hold of the old objects.
  processEvent(event('follow'));
  expect(settings.goals.items[0]!.current).toBe(4);
});

test('each stream begins with the goals as the streamer has set them', () => {
  const nightly = { resetOnStreamOnline: true, target: 3 } as const;
  const { processEvent, beginStream, update, made } = setUp(
    { ...nightly, onReached: 'increase', onReachedValue: 3 },
    { ...nightly, onReached: 'increase', onReachedValue: 3 },
    { target: 3, onReached: 'increase', onReachedValue: 3 },
    { ...nightly, onReached: 'stop' },
    { ...nightly, onReached: 'stop' },
  );
  const [, edited, , , paused] = made as [Goal, Goal, Goal, Goal, Goal];
  const evening = () => {
    // Seven follows reach 3, then 6, each time raising the target by 3, which ends at 7 of 9. A
    // goal that stops goes off at 3.
    for (let follow = 0; follow < 7; follow++) processEvent(event('follow'));
    return made.map(({ current, target, enabled }) => `${current}/${target}${enabled ? '' : ' off'}`);
  };
  update(paused.id, { enabled: false });
  expect(evening()).toEqual(['7/9', '7/9', '7/9', '3/3 off', '0/3 off']);
  // A page sends whole goals: what it didn't change is no edit.
  update(made[0]!.id, { target: 9, title: 'Tonight' });
  // A target that really changes is a new setting, so the next stream keeps 10 instead of going
  // back to 3.
  update(edited.id, { target: 10 });
  beginStream([]);
  // The third goal isn't reset, so it keeps its count and its raised target. The fourth had
  // stopped itself and is on again; the paused one stays off, as the next evening shows.
  expect(made.map(({ current, target }) => `${current}/${target}`)).toEqual([
    ...['0/3', '0/10', '7/9', '0/3', '0/3'],
  ]);
  // The third goal goes on from 7 to 14, passing 9 and 12, so its target ends at 15.
  expect(evening()).toEqual(['7/9', '7/10', '14/15', '3/3 off', '0/3 off']);

  // Whoever wants it to stay off switches it on, and off.
  const stopped = made[3]!;
  // Switching off by hand clears the completion time, although the count still stands at the
  // target.
  for (const enabled of [true, false]) update(stopped.id, { enabled });
  // Any edit judges the goal anew and finds 3 of 3 reached; that must not make it look as if it
  // had stopped itself.
  update(stopped.id, { title: 'Later' });
  beginStream([]);
  expect(stopped).toMatchObject({ enabled: false, current: 3 });
});

test('ten tips of a tenth are one, and progress alone may wait', () => {
  const { processEvent, told, made } = setUp({ type: 'donations', target: 1000 });
  // Added up plainly, ten times 0.1 gives 0.9999999999999999, so each step has to be rounded to
  // cents.
  for (let tip = 0; tip < 10; tip++) processEvent(event('kofi_tip', { platform: 'kofi', value: '0.10 USD' }));
  // The target is far off, so only the delayed save is asked for, which this setup doesn't record.
  expect([made[0]!.current, told().includes('saved')]).toEqual([1, false]);
});
