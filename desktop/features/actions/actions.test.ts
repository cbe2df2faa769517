/*
 * Runs actions in a started app: a test saves them, sets them off by a chat line, an event, a key
 * or by hand, and reads the lines that each run leaves. Saved actions are called a0, a1 and so on,
 * and their steps s0, s1 and so on, by position. Waiting for runs gives those from the start of
 * the test, oldest first, while the history has the newest first. Steps can be replaced by
 * functions of the test, which is how it holds a run, lets it fail or sets off another. One
 * variable holds the app, so each test starts its own before the hook ends it.
 */
import { setImmediate as turn } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import type { Action } from '#shared/settings/actions.ts';
import { type RunningActions, startActions } from '../../../test/actions.ts';
import { event, line } from '../../../test/hub.ts';
import { until } from '../../../test/until.ts';
import type { Step } from './steps/step.ts';

let app: RunningActions;
// Real timers come back first, so that waiting for the end does not hang on a clock that stands
// still.
afterEach(async () => {
  vi.useRealTimers();
  await app.end();
});

const say = (text: string, more = {}) => app.processMessage(line({ text, ...more }));
const goal = { kind: 'event', type: 'goal_progress', platform: 'goal' };

test('runs a command once, for those who may use it', async () => {
  app = startActions();
  const command = { type: 'chat_command', params: { command: 'hug', platform: 'any' } };
  // The first action has two triggers that both fit the line, and still runs once for it.
  app.save(
    { on: [command, { ...command, type: 'chat_contains', params: {} }], steps: ['{user} hugs {arg1}'] },
    { on: { ...command, permission: 'mods' }, steps: ['for moderators'] },
    { on: { ...command, user: '@bob, carl' }, steps: ['for Bob'] },
    { on: command, steps: ['off'], enabled: false },
  );
  say('!hug Dora now');
  // What a viewer writes is put in as it is: a placeholder in the message must not be filled in a
  // second time. Bob sets off three actions, which makes four runs with Alice's one. His name fits
  // the list despite its @ and small letter.
  say('!hug {var.x}', { user: 'Bob', isModerator: true });
  say('!hug me', { automatedEcho: true });
  expect(await app.runs(4)).toEqual([
    ['Alice hugs Dora'],
    ['Bob hugs {var.x}'],
    ['for moderators'],
    ['for Bob'],
  ]);
});

test('obeys no bot that viewers make speak in the streamer’s name', async () => {
  app = startActions();
  const kept = (type: string, params: Record<string, string>) => ({
    type,
    params,
    permission: 'broadcaster',
  });
  // Even with this mode, a trigger kept for the broadcaster wants its word at the start of the
  // line, because a bot may repeat a viewer's words under the streamer's name.
  const end = { command: 'endstream', platform: 'any', matchMode: 'anywhere' };
  app.save(
    { on: kept('chat_command', end), steps: ['end'] },
    { on: kept('chat_contains', { contains: 'good night' }), steps: ['night'] },
    { on: kept('chat_regex', { regex: 'endstream' }), steps: ['pattern'] },
    { on: { type: 'chat_command', params: end }, steps: ['for everybody'] },
  );
  const streamer = { platform: 'kick', role: 'broadcaster' };
  say('Troll hugs !endstream good night', streamer);
  expect(await app.runs(1)).toEqual([['for everybody']]);
  say('!endstream now', streamer);
  say('Good night all', streamer);
  // With sentTo, the command counts in the middle of the line too. This is the second of the two
  // runs of the first action; the other came from the line that begins with it.
  say('well, !endstream', { ...streamer, sentTo: ['kick'] });
  const runs = await app.runs(7);
  // The first run is the one checked before. The rest is sorted, as the order between different
  // actions is not what matters here.
  expect(runs.slice(1).flat().sort()).toEqual([
    ...['end', 'end', 'for everybody', 'for everybody', 'night', 'pattern'],
  ]);
});

test('loops, jumps and branches', async () => {
  app = startActions();
  const count = { type: 'increment_var', name: 'n' };
  // The step named by untilId is no part of the loop. Two rounds of three count to 6, and s3 says
  // so once. A loop of zero rounds goes on at s6, the condition, which jumps to s8. An unknown
  // target lets the run go on with the next step, and a branch of weight 0 is not taken.
  app.save({
    steps: [
      { type: 'loop_n', count: 2, untilId: 's3' },
      { type: 'loop_n', count: 3, untilId: 's3' },
      count,
      '{var.n}',
      { type: 'loop_n', count: 0, untilId: 's6' },
      'never',
      { type: 'if', left: '{var.n}', op: 'GTE', right: '6', thenJumpToId: 's8' },
      'never',
      { type: 'goto', targetId: 'nowhere' },
      { type: 'random_branch', branches: '[{"weight":0,"jumpToId":"s5"},{"jumpToId":"__end__"}]' },
      'never',
    ],
  });
  app.manualFire('a0', {});
  const [said] = await app.runs(1);
  // The lines of the counting steps are left out, so what remains is the path that the run took.
  expect(said?.filter(text => !text.startsWith('inc'))).toEqual([
    '6',
    'repeat 0 times: skipped',
    'if 6 gte 6 => true',
    'go to nowhere',
    'branch -> __end__',
  ]);
  expect(app.notices).toEqual([]);
});

test('what is counted in tenths stays as short as people write it', async () => {
  app = startActions();
  const tenths = (by: number) => ({ type: 'increment_var', name: 'litres', by });
  // In binary fractions 0.1 + 0.2 gives 0.30000000000000004, and that tail must not show in chat.
  app.save({ steps: [tenths(0.1), tenths(0.2), tenths(1_000_000), '{var.litres}'] });
  app.manualFire('a0', {});
  expect((await app.runs(1))[0]?.at(-1)).toBe('1000000.3');
});

test('a jump back to a step that was moved above it goes on with the next one, as the page says', async () => {
  app = startActions();
  const branches = [{ jumpToId: 's0' }];
  // Each jump here points at s0, above itself, and would circle for ever if it were followed. The
  // loop that ends at s0 has no body below it, so the next step runs once. The last loop ends
  // right at the step after it and repeats nothing either.
  app.save({
    steps: [
      'moved up',
      { type: 'if', left: 'a', right: 'a', thenJumpToId: 's0' },
      { type: 'random_branch', branches },
      { type: 'loop_n', count: 3, untilId: 's0' },
      'once',
      { type: 'loop_n', count: 3, untilId: 's6' },
      'once more',
    ],
  });
  app.manualFire('a0', {});
  const [said] = await app.runs(1);
  expect(said).toEqual(['moved up', 'if a eq a => true', 'branch -> s0', 'once', 'once more']);
});

test('a jump behind a loop ends it, with those inside it, and one within it does not', async () => {
  app = startActions();
  const jumpTo = (thenJumpToId: string) => ({ type: 'if', left: 'a', right: 'a', thenJumpToId });
  // The jump to s4 stays within both loops and ends neither. The one to s6 leaves the inner loop,
  // whose two other rounds are dropped, but stays within the outer one, which makes its second
  // round.
  app.save({
    steps: [
      { type: 'loop_n', count: 2, untilId: 's7' },
      { type: 'loop_n', count: 3, untilId: 's6' },
      jumpTo('s4'),
      'never',
      'inside',
      jumpTo('s6'),
      'outside',
      'end',
    ],
  });
  app.manualFire('a0', {});
  const [said] = await app.runs(1);
  const round = ['inside', 'outside'];
  expect(said?.filter(text => !text.startsWith('if'))).toEqual([...round, ...round, 'end']);
});

test('a busy action pushes no other out of the history', async () => {
  app = startActions();
  app.save({ steps: ['rare'] }, { steps: ['busy'] });
  app.manualFire('a0', {});
  // If the history just dropped its oldest entry when full, the single run of a0 would be the
  // first to go.
  for (let run = 0; run < 250; run++) app.manualFire('a1', {});
  await app.runs(200);
  expect(app.getHistory().at(-1)).toMatchObject({ actionId: 'a0' });
});

test('a run of many steps keeps why it failed', async () => {
  app = startActions({ steps: { obs_scene: call => call.failed('obs error: closed') } });
  // There are 62 steps and 50 lines are kept. Cut at the end, the list would hold nothing but the
  // first fifty and lose the error.
  app.save({ steps: [...Array(60).fill('fine'), { type: 'obs_scene' }, { type: 'obs_scene' }] });
  app.manualFire('a0', {});
  const [said] = await app.runs(1);
  expect([said?.length, said?.at(-1)]).toEqual([50, 'obs error: closed']);
});

test('a step that fails costs the others nothing, and the streamer is told once', async () => {
  const broken = () => {
    throw new Error('no such light');
  };
  // A step can fail in two ways, by throwing or by saying so through its call, and both must
  // count.
  app = startActions({ steps: { hue_light: broken, obs_scene: call => call.failed('obs error: closed') } });
  // The third step only logs a text that looks like an error. It must not be counted, so failure
  // can't be told from the words of a line.
  app.save({ steps: [{ type: 'hue_light' }, { type: 'obs_scene' }, 'error: only a word', 'last'] });
  app.manualFire('a0', {});
  expect((await app.runs(1))[0]).toEqual([
    'EXCEPTION no such light',
    'obs error: closed',
    'error: only a word',
    'last',
  ]);
  // Two steps failed: the first is named and the other counted.
  const notice = 'Action failed: Action 0: no such light · +1 more step error';
  expect(app.notices).toEqual([notice]);
  // A simulated run fails in the same way and adds no second notice.
  app.manualFire('a0', { simulated: true }, 'test');
  await app.runs(2);
  expect(app.notices).toEqual([notice]);
});

test('actions of one queue wait for each other, and no more than 200 of them', async () => {
  let open = () => {};
  const gate = new Promise<void>(resolve => {
    open = resolve;
  });
  const order: unknown[] = [];
  // Notes the user before and after the gate. Runs that overlapped would mix their numbers, while
  // those in a queue leave pairs.
  const clear: Step = async ({ message }) => {
    order.push(message.user);
    await gate;
    order.push(message.user);
  };
  app = startActions({ steps: { twitch_clear: clear } });
  app.save(
    { queue: 'alerts', steps: [{ type: 'twitch_clear' }] },
    { queue: ' concurrent ', steps: ['at once'] },
  );
  // User 0 starts and 1 to 201 wait, one more than the queue holds. The oldest that waits, user 1,
  // is dropped, so 201 runs remain and leave two notes each, 402 in all.
  for (let user = 0; user < 202; user++) app.manualFire('a0', { user });
  app.manualFire('a1', {});
  expect(await app.runs(2)).toEqual([
    ['skipped: 1 waiting run dropped, the "alerts" queue was full (200)'],
    ['at once'],
  ]);
  expect(order).toEqual([0]);
  open();
  await expect.poll(() => order.length).toBe(402);
  expect(order.slice(0, 6)).toEqual([0, 0, 2, 2, 3, 3]);
});

test('switched off and on again, an action repeats no more, and has forgotten what waited', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  // Every round waits for the same promise. Once it is resolved, further rounds would pass without
  // a stop and show as more lines with Ann.
  app = startActions({ steps: { twitch_clear: () => promise } });
  const loop = { type: 'loop_n', count: 9, untilId: 's3' };
  const first = { queue: 'alerts', steps: [loop, { type: 'twitch_clear' }, '{user}', 'end'] };
  const second = { queue: 'alerts', steps: ['{user}'] };
  app.save(first, second);
  for (const user of ['Ann', 'Bob', 'Cyd']) app.manualFire('a0', { user });
  app.manualFire('a1', { user: 'Dot' });
  // Both saves come before the step is let go, so the action is on again when Ann's run continues.
  // That it was off in between must have been remembered: her run finishes without repeating, Bob
  // and Cyd are forgotten, and Dot of the other action still gets her turn.
  for (const enabled of [false, true]) {
    app.save({ ...first, enabled }, second);
    app.endUnwanted();
  }
  resolve();
  expect(await app.runs(2)).toEqual([['Ann', 'end'], ['Dot']]);
});

test.each(['concurrent', 'goals'])('an action that sets itself off comes to an end (%s)', async queue => {
  // As the goals do: the next run begins inside the step that moves the goal.
  app = startActions({ steps: { goal_adjust: () => app.processMessage(goal) } });
  // Each run sets off the next, either at once inside the step or, in a named queue, after it.
  // Both have to stop after the same number of runs.
  app.save({ queue, on: { type: 'goal_progress' }, steps: [{ type: 'goal_adjust' }, 'after'] });
  app.processMessage(goal);
  const runs = await app.runs(9);
  expect(runs).toHaveLength(9);
  // One run is stopped and says so; the others are ordinary, and the streamer gets a single
  // notice.
  expect(runs.flat().filter(text => text.startsWith('ABORT: '))).toHaveLength(1);
  expect(app.notices).toHaveLength(1);
});

test('an action that sets itself off several times over comes to an end too', async () => {
  let moved = 0;
  const move = () => {
    moved++;
    app.processMessage(goal);
  };
  app = startActions({ steps: { goal_adjust: move } });
  // A limit on the length of the chain alone is not enough here: eight steps set off 8 runs, these
  // 64, and the sixth generation would already have 262,144.
  app.save({ on: { type: 'goal_progress' }, steps: Array(8).fill({ type: 'goal_adjust' }) });
  app.processMessage(goal);
  // There is no known number of runs to wait for, so rest means that twenty turns of the event
  // loop brought no further step.
  const comesToRest = async () => {
    const before = moved;
    for (let turns = 0; turns < 20; turns++) await turn();
    return moved === before;
  };
  await expect.poll(comesToRest).toBe(true);
  expect(moved).toBeLessThan(100_000);
});

test('what a step does later is no part of it: a wheel may spin again and again', async () => {
  let landed = 0;
  const spin = () => {
    // The result comes from a timer, when the step is over, so it begins a new chain. Twelve runs
    // are more than the nine at which an action that sets itself off is stopped above, and none
    // may be reported.
    setTimeout(() => {
      landed++;
      if (landed < 12) app.processMessage({ kind: 'event', type: 'wheel_result', platform: 'wheel' });
    });
  };
  app = startActions({ steps: { wheel_spin: spin } });
  app.save({ on: { type: 'wheel_result' }, steps: [{ type: 'wheel_spin' }] });
  app.manualFire('a0', {});
  await app.runs(12);
  expect(app.notices).toEqual([]);
});

test('an action runs another one also where the PC’s clock is put back meanwhile', async () => {
  // Read before the clock is replaced. A span measured across the change would come out at about
  // minus two hours.
  const before = Date.now() - 7_200_000;
  const putBack = () => void vi.spyOn(Date, 'now').mockReturnValue(before);
  app = startActions({ steps: { wheel_spin: putBack } });
  app.save({ steps: [{ type: 'wheel_spin' }, { type: 'run_action', actionId: 'a1' }] }, {});
  app.manualFire('a0', {});
  expect(await app.runs(2)).toContainEqual(['ran']);
});

test('a jump in a circle ends, and others run meanwhile', async () => {
  app = startActions();
  // The step jumps to itself. The run must give way now and then, or the second action could not
  // start before it ends.
  app.save({ steps: [{ type: 'goto', targetId: 's0' }] }, { steps: ['meanwhile'] });
  app.manualFire('a0', {});
  // One turn lets the first run get going before the second is asked for.
  await turn();
  app.manualFire('a1', {});
  await app.runs(2);
  expect(app.getHistory().find(({ actionId }) => actionId === 'a0')).toMatchObject({ aborted: false });
  expect(app.notices).toEqual([expect.stringContaining('This action never ends')]);
});

test('a pattern that never ends holds up nobody', async () => {
  app = startActions();
  const on = (regex: string) => ({ type: 'chat_regex', params: { regex, platform: 'any' } });
  // The first pattern can split sixty letters into groups in 2^59 ways, and tries them when the
  // last letter doesn't fit. The second is simple and fits a small b as well.
  app.save({ on: on('^(a+)+$'), steps: ['never'] }, { on: on('B$'), steps: ['answered'] });
  const before = performance.now();
  say(`${'a'.repeat(60)}b`);
  // Handing over the line must not wait for the pattern to finish.
  expect(performance.now() - before).toBeLessThan(2000);
  // What waited behind it is answered too.
  say('cb');
  expect(await app.runs(2)).toEqual([['answered'], ['answered']]);
  // Chat is still answered after the pattern was given up, here for a third time.
  say('ab');
  expect(await app.runs(3)).toHaveLength(3);
});

test('asks a viewer once to wait, and others not in the same breath', () => {
  // The clock is replaced before the app starts, so that what the app plans runs by it too.
  vi.useFakeTimers();
  app = startActions();
  const cooldownReplyText = '{user}: wait {seconds}s';
  app.save({
    on: { type: 'chat_contains', cooldownMs: 30_000, onCooldown: 'reply', cooldownReplyText },
  });
  // The wait of 30 seconds begins here. After 10, Alice is told that 20 remain, and her next line
  // gets no answer. Bob, one second later, comes too soon after that reply. At 14 seconds the next
  // viewer is told 16, without the slash of the name, which would make the reply a command of the
  // chat.
  say('one');
  vi.advanceTimersByTime(10_000);
  say('two');
  say('three');
  vi.advanceTimersByTime(1000);
  say('four', { user: 'Bob' });
  vi.advanceTimersByTime(3000);
  say('five', { user: '/ban x' });
  expect(app.posted).toEqual(['twitch: Alice: wait 20s', 'twitch: ban x: wait 16s']);
  // This is second 29 of the cooldown, and two seconds later it is over.
  vi.advanceTimersByTime(15_000);
  expect(app.isPast()).toBe(false);
  vi.advanceTimersByTime(2000);
  expect(app.isPast()).toBe(true);
  // A reply text of nothing but spaces counts as none, and the usual wording is posted.
  app.save({
    on: { type: 'chat_contains', cooldownMs: 30_000, onCooldown: 'reply', cooldownReplyText: ' ' },
  });
  vi.advanceTimersByTime(60_000);
  say('one');
  vi.advanceTimersByTime(10_000);
  say('two');
  expect(app.posted.at(-1)).toBe('twitch: @Alice please wait 20s');
});

test('a viewer’s own cooldown counts for all triggers of the action', () => {
  vi.useFakeTimers();
  app = startActions();
  app.save({
    on: [
      { type: 'chat_command', params: { command: 'a' } },
      { type: 'chat_command', params: { command: 'b' }, userCooldownMs: 5000, onCooldown: 'drop' },
    ],
  });
  // This trigger has no cooldown, yet its run is what makes Alice wait at the next line. Bob and
  // the Alice of another platform have clocks of their own.
  say('!a');
  say('!b');
  say('!b', { user: 'Bob' });
  // Somebody else of her name.
  say('!b', { platform: 'kick' });
  // At exactly 5000 ms the wait is over, so the last line runs, and one of five is marked as held
  // back.
  vi.advanceTimersByTime(5000);
  say('!b');
  const sources = app.getHistory().map(({ triggerSource, user }) => `${user} ${triggerSource}`);
  expect(sources).toContain('Alice chat_command (cooldown)');
  expect(sources.filter(source => source.includes('cooldown'))).toHaveLength(1);
});

test('a reminder comes round while the settings are saved again and again', async () => {
  vi.useFakeTimers();
  const stream = { isOn: false };
  app = startActions({ stream });
  const every = (params: Record<string, unknown>) => ({ on: { type: 'timer', params } });
  // Of these, the second needs a running stream and the third two chat lines. The last waits
  // 3,000,000,000 ms, more than a Node timer can hold: given to one directly, it would go off
  // after 1 ms.
  const actions = [
    every({ intervalSec: 60, onlyWhenLive: false }),
    every({ intervalSec: 60, onlyWhenLive: true }),
    every({ intervalSec: 60, onlyWhenLive: false, minChatActive: 2 }),
    every({ intervalSec: 3_000_000 }),
  ];
  const fired = () =>
    app
      .getHistory()
      .map(({ actionId }) => actionId)
      .sort();
  // Four rounds of 15 seconds make one full minute. If a save began the interval anew, it would
  // never be reached.
  for (let minute = 0; minute < 4; minute++) {
    app.save(...actions);
    await vi.advanceTimersByTimeAsync(15_000);
  }
  expect(fired()).toEqual(['a0']);
  stream.isOn = true;
  say('hello');
  say('again');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fired()).toEqual(['a0', 'a0', 'a1', 'a2']);
  // Without actions no timer may be left, so another minute adds nothing to the four.
  app.save();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fired()).toHaveLength(4);
});

test('starts by speech, by key and by a link that knows the secret', async () => {
  app = startActions();
  const slug = 'Lamp';
  // Both speech triggers fit the clip, one because it names no voice and the other regardless of
  // capitals, and each starts a run. The last action shares the link but has no secret, so it
  // can't be called at all.
  app.save(
    {
      on: [{ type: 'tts_speech_start' }, { type: 'tts_speech_start', params: { alias: 'Bea' } }],
      steps: ['{text}'],
    },
    { on: { type: 'hotkey', params: { accelerator: ' Ctrl+1 ' } }, steps: ['key'] },
    {
      on: { type: 'webhook_in', params: { slug, secret: 'hush' }, cooldownMs: 60_000 },
      steps: ['{user} {text}'],
    },
    { on: { type: 'webhook_in', params: { slug } } },
  );
  const clip = { alias: 'bea', text: 'spoken' } as Parameters<typeof app.processTtsSpeechEvent>[1];
  expect(app.processTtsSpeechEvent('tts_speech_start', clip)).toBe(2);
  expect(app.getHotkeyBindings()).toEqual([{ accelerator: 'Ctrl+1', actionId: 'a1' }]);
  expect(app.processHotkey('Ctrl+1')).toBe(1);
  const call = (secret?: string) => app.processWebhookIn('lamp', { user: 'Ann' }, secret);
  // Null means that no link fits with this secret, 1 that one action started, and 0 that the call
  // was right but the cooldown of a minute still runs.
  expect([call('wrong'), call(''), call(), call('hush'), call('hush')]).toEqual([null, null, null, 1, 0]);
  expect(await app.runs(4)).toEqual([['spoken'], ['spoken'], ['key'], ['Ann {"user":"Ann"}']]);
});

test('with all actions off nothing sets one off, and the streamer still does', async () => {
  vi.useFakeTimers();
  app = startActions();
  const params = {
    slug: 'lamp',
    secret: 'hush',
    accelerator: 'Ctrl+1',
    intervalSec: 10,
    onlyWhenLive: false,
  };
  // One action with six kinds of triggers. With the run that is asked for by hand but marked as a
  // trigger, one pass makes seven.
  const types = ['twitch_follow', 'timer', 'tts_speech_start', 'hotkey', 'webhook_in', 'goal_progress'];
  app.save({ on: types.map(type => ({ type, params })) }, {});
  async function everything() {
    app.processMessage(event('follow'));
    await vi.advanceTimersByTimeAsync(10_000);
    app.processMessage(goal);
    app.manualFire('a0', {}, 'trigger');
    const clip = {} as Parameters<typeof app.processTtsSpeechEvent>[1];
    return [
      app.processTtsSpeechEvent('tts_speech_start', { ...clip, alias: '' }),
      app.processHotkey('Ctrl+1'),
      app.processWebhookIn('lamp', {}, 'hush'),
    ];
  }
  expect(await everything()).toEqual([1, 1, 1]);
  await until(() => app.getHistory().length === 7);

  // Cleared, so that the one entry expected at the end can't be left from the first pass.
  app.clearHistory();
  app.store.updateSettings({ actions: { enabled: false } });
  expect(await everything()).toEqual([0, 0, 0]);
  // The keys work in other programs again.
  expect(app.getHotkeyBindings()).toEqual([]);
  // By hand an action still runs while all are switched off, and the answer tells whether there is
  // such an action. The call marked as a trigger, in the pass before, left nothing.
  expect([app.manualFire('a1', {}), app.manualFire('gone', {})]).toEqual([true, false]);
  await until(() => app.getHistory().length === 1);
  expect(app.getHistory()[0]).toMatchObject({ actionId: 'a1', triggerSource: 'manual' });
});

test.each([
  ['switched off', (items: Action[]) => ({ items: items.map(one => ({ ...one, enabled: false })) })],
  ['deleted', () => ({ items: [] })],
  ['stopped with all others', () => ({ enabled: false })],
])('nothing that waits goes on once its action is %s', async (_, change) => {
  // Each start of the step adds its own way out, so the length also tells how many runs got that
  // far.
  const gates: (() => void)[] = [];
  const wait = () => new Promise<void>(resolve => gates.push(resolve));
  app = startActions({ steps: { twitch_clear: wait } });
  app.save({ queue: 'alerts', on: { type: 'twitch_follow' }, steps: [{ type: 'twitch_clear' }] });
  // The first follow is at work and four wait behind it in the queue.
  for (let follows = 0; follows < 5; follows++) app.processMessage(event('follow'));
  app.store.updateSettings({ actions: change(app.store.settings.actions.items) });
  gates[0]!();
  await app.runs(1);
  // Leaves time for a waiting run to start by mistake before the counts are compared.
  for (let turns = 0; turns < 20; turns++) await turn();
  expect([gates.length, app.getHistory().length]).toEqual([1, 1]);
});

test.each([
  ['at once', []],
  ['after a condition', [{ type: 'if', op: 'gte', left: '{var.subs}', right: '1' }]],
  ['after work that lets chat go on in between', [{ type: 'twitch_clear' }]],
])('subs that are given together are counted one by one: %s', async (_, steps) => {
  const work = () => {
    // Keeps the thread busy for 10 ms on purpose, so that a run which gives way after long work
    // does so between counting and saying.
    for (const end = performance.now() + 10; performance.now() < end; );
  };
  app = startActions({ steps: { twitch_clear: work } });
  // Counting and saying are two steps. If another run came between them, the first would already
  // say 2, and a number would be missing from the row.
  const counts = { type: 'increment_var', name: 'subs' };
  const says = { type: 'log', text: '{var.subs} in a row' };
  app.save({ on: { type: 'twitch_sub' }, steps: [counts, ...steps, says] });
  for (let subs = 0; subs < 5; subs++) app.processMessage(event('sub'));
  const said = (await app.runs(5)).map(run => run.at(-1));
  expect(said).toEqual([1, 2, 3, 4, 5].map(count => `${count} in a row`));
});

test('a page gets the viewers that it shows, of however many', () => {
  app = startActions();
  const { userVariables } = app.store.settings.actions;
  for (let index = 0; index < 500; index++) userVariables[`twitch:v${index}`] = { greeted: 'yes', visits: 1 };
  // The page holds 12 at a time and begins with those added last, while the total counts all 500.
  const last = app.viewerVariables('');
  expect([last.total, last.viewers.length, last.viewers[0]!.viewer]).toEqual([500, 12, 'twitch:v499']);
  // The search ignores capitals and finds v42 and v420 to v429, which makes eleven.
  expect(app.viewerVariables('V42').viewers.map(({ viewer }) => viewer)).toHaveLength(11);

  app.changeViewerVariable('twitch:v7', 'visits', '8');
  // Neither an unknown viewer nor an unknown value appears by an edit that comes late.
  app.changeViewerVariable('twitch:v7', 'gone', 'x');
  app.changeViewerVariable('__proto__', 'toString', 'x');
  // An empty name stands for the viewer as a whole, who is removed: 499 remain.
  app.changeViewerVariable('twitch:v8', '', '');
  // Besides v7 the search finds v70 to v79. It was added first of them and so comes last.
  expect(app.viewerVariables('v7').viewers.at(-1)?.values).toEqual({ greeted: 'yes', visits: '8' });
  expect(app.viewerVariables('').total).toBe(499);
});
