/*
 * Tests actions from the outside: each test saves actions through the settings route, sets them
 * off by request or key, and reads the history for what their steps wrote. One server serves the
 * whole file, so a saved list replaces the one before it, while the history stays until it is
 * cleared. That is why actions have ids of their own and runs are filtered by them. A map takes
 * the place of the system's keyboard shortcuts.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ActionRun } from '#shared/contract/actions.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';

/**
 * The keys that are registered now, each with what a press calls. Tests press a key by calling it.
 */
const keyboard = new Map<string, () => void>();
let app: RunningServer;
beforeAll(async () => {
  app = await startServer({
    shortcuts: {
      // Two combinations are refused, one as unreadable and one as taken. Neither enters the map,
      // so its size counts successes only.
      register(keys, onPress) {
        if (keys === 'Ctrl+what') return 'unreadable';
        if (keys === 'Ctrl+T') return 'taken';
        keyboard.set(keys, onPress);
        return 'registered';
      },
      unregister: keys => void keyboard.delete(keys),
      unregisterAll: () => keyboard.clear(),
    },
  });
});
afterAll(() => app.end());

/**
 * Builds an action with one trigger and steps s0, s1 and so on, in the order given. A step's own
 * id would win, as it is spread last.
 */
const action = (id: string, type: string, params: object, ...steps: object[]) => ({
  id,
  name: id,
  enabled: true,
  triggers: [{ id: 't', type, params }],
  events: steps.map((step, index) => ({ id: `s${index}`, ...step })),
});
const save = (...items: object[]) => app.request('POST /api/settings', { actions: { items } } as never);
/**
 * Plain fetch, for tests that need the status or send headers of their own.
 */
const ask = async (path: string, init: RequestInit = {}) => {
  const response = await fetch(app.address + path, init);
  return { status: response.status, body: await response.json() };
};
/** The runs of this action, the newest first, once there are so many. */
async function runsOf(id: string, count = 1): Promise<ActionRun[]> {
  const read = async () =>
    (await app.request('GET /api/actions/history')).history.filter(({ actionId }) => actionId === id);
  // Runs go on after the request is answered, hence the polling. The count must match exactly: one
  // run too many fails as well.
  await expect.poll(async () => (await read()).length).toBe(count);
  return read();
}
/**
 * The step texts of the first run only, which is the newest.
 */
const said = ([run]: ActionRun[]) => run?.steps.map(({ text }) => text);

test('offers every trigger and step, and runs what the rest of the app can do', async () => {
  const { triggerTypes, eventTypes } = await app.request('GET /api/actions/types');
  // Fixed numbers, so a trigger or step type that is added or lost shows up here.
  expect([triggerTypes.length, eventTypes.length]).toEqual([63, 58]);
  await app.request('POST /api/goals', { title: 'Subs', target: 10 } as never);
  await app.request('POST /api/timers', { name: 'Break', durationSec: 60 } as never);
  await app.request('POST /api/settings', { customScenes: { scenes: [{ id: 'scene-1' }] } } as never);
  // The inputs are untidy on purpose of the checks below: 60 s plus "30" gives 90 s, the blank
  // between the bars is no option and leaves two, and a wheel with One twice can only land on One.
  // The deleted scene and the title that can't be set are noted, and the steps after the scene
  // still run.
  await save(
    action(
      'all',
      'manual',
      {},
      { type: 'timer_control', action: 'ADD', seconds: '30' },
      { type: 'goal_adjust', goalId: 'subs', by: 3 },
      { type: 'poll_start', question: 'Go?', options: 'Yes | | No' },
      { type: 'poll_end' },
      { type: 'wheel_spin', entries: 'One | One' },
      { type: 'custom_scene_play', sceneId: 'scene-1' },
      { type: 'custom_scene_play', sceneId: 'deleted' },
      { type: 'speak', text: 'hi {user}' },
      { type: 'stream_set_title', title: 'New' },
    ),
    action('follows', 'goal_progress', {}, { type: 'log', text: '{goalTitle} {goalCurrent} by {user}' }),
  );
  const page = await app.openPage();
  const mock = { user: 'Ann' };
  await app.request('POST /api/actions/run/:id', { mock }, '/api/actions/run/all');
  expect(said(await runsOf('all'))).toEqual([
    'timer "Break" add 30s -> idle, 90s left',
    'goal "Subs" +3 -> 3/10',
    'chat poll started (2 options)',
    'chat poll ended',
    'wheel spinning -> "One" (lands in 6s)',
    'custom scene play -> scene-1 (user=Ann)',
    'custom_scene_play: scene "deleted" not found',
    expect.stringContaining('speak[native]: ok='),
    'set title: no platform can be edited right now',
  ]);
  // The +3 step set this action off in turn, and Ann is still named as the one behind it.
  expect(said(await runsOf('follows'))).toEqual(['Subs 3 by Ann']);
  await page.got('actionHistory');
  // One message for two scene steps: the deleted scene never reached the pages.
  expect(page.of('customScenePlay')).toHaveLength(1);
  page.socket.close();
});

test('button boxes start actions as they can, and pictures never do', async () => {
  // Switched off, yet it runs when asked for by hand. With no mock given, the test user takes part
  // as broadcaster.
  await save({ ...action('off', 'manual', {}, { type: 'log', text: '{user} {role}' }), enabled: false });
  expect(await ask('/api/actions/run/off')).toEqual({ status: 200, body: { ok: true } });
  expect(said(await runsOf('off'))).toEqual(['TestUser broadcaster']);
  // Browsers send this header when they load a picture, so an image address in a page can't start
  // an action.
  expect((await ask('/api/actions/run/off', { headers: { 'Sec-Fetch-Dest': 'image' } })).status).toBe(403);
  expect((await ask('/api/actions/run/gone')).status).toBe(404);
  const press = { method: 'POST' };
  expect((await ask('/api/actions/press/off', press)).status).toBe(200);
  expect((await ask('/api/actions/press/gone', press)).body).toEqual({
    error: "That action isn't there anymore",
  });
  await runsOf('off');
  await app.request('DELETE /api/actions/history');
  // Zero makes the helper wait until no run of this action is left.
  await runsOf('off', 0);
});

test('a test carries what its trigger waits for, so that texts and conditions see the real thing', async () => {
  const log = { type: 'log', text: '{fromUser} {raidViewers}' };
  // If the comparison fails, the run jumps to its end and "big" is never logged.
  const isBig = { type: 'if', left: '{raidViewers}', op: 'gte', right: '50', elseJumpToId: '__end__' };
  await save(
    action('raid', 'twitch_raid', { minViewers: 60 }, log, isBig, { type: 'log', text: 'big' }),
    action('timer', 'timer', {}, { type: 'log', text: '[{user}{role}]' }),
    action(
      'redeem',
      'twitch_redeem',
      { rewardTitle: 'Say' },
      { type: 'log', text: '{rewardTitle}: {redeemInput}' },
    ),
  );
  const run = (id: string, mock: object) =>
    app.request('POST /api/actions/run/:id', { mock }, `/api/actions/run/${id}`);
  await run('raid', { user: 'Ann' });
  // No viewer count was sent: the 60 comes from the trigger's own minimum, and 60 is at least 50.
  expect(said(await runsOf('raid'))).toEqual(['Ann 60', 'if 60 gte 50 => true', 'big']);
  // An empty user means nobody, unlike a missing one, so user and role both come out blank.
  await run('timer', { user: '', platform: 'manual' });
  expect(said(await runsOf('timer'))).toEqual(['[]']);
  await run('redeem', {});
  await run('redeem', { text: 'hello' });
  // Newest first: the typed "hello" leads, and the run before it had the sample's text.
  expect((await runsOf('redeem', 2)).flatMap(one => said([one]))).toEqual([
    'Say: hello',
    'Say: Love the stream!',
  ]);
});

test('a link runs its action for whoever knows the secret', async () => {
  // The slug is found in any case, Lamp as lamp or LAMP, but the secret must match exactly.
  const trigger = { type: 'webhook_in', params: { slug: 'Lamp', secret: 'hush' }, cooldownMs: 60_000 };
  await save({
    ...action('lamp', '', {}, { type: 'log', text: '{user}: {text}' }),
    triggers: [{ id: 't', ...trigger }],
  });
  const call = (path: string, headers = {}, body = '{"user":"Ann"}') =>
    ask(`/api/actions/webhook/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...headers },
      body,
    });
  // No token, an empty one, one in the wrong case and an unknown link all get the same 401, so a
  // caller can't tell which was wrong.
  for (const path of ['lamp', 'lamp?token=', 'lamp?token=HUSH', 'other?token=hush']) {
    expect((await call(path)).status, path).toBe(401);
  }
  const header = { 'x-webhook-token': 'hush' };
  expect(await call('lamp', header)).toEqual({ status: 200, body: { ok: true, fired: 1 } });
  // Let in but within the 60 s cooldown, so it is a success that fired nothing. The refused calls
  // above had not started that cooldown.
  expect(await call('LAMP?token=hush')).toEqual({ status: 200, body: { ok: true, fired: 0 } });
  expect(said(await runsOf('lamp'))).toEqual(['Ann: {"user":"Ann"}']);

  await save(action('words', 'webhook_in', { slug: 'say', secret: 'hush' }, { type: 'log', text: '{text}' }));
  // Sent as plain text, the body becomes {text} unchanged, quotation marks included.
  await call('say?token=hush', { 'content-type': 'text/plain' }, 'door "open"');
  expect(said(await runsOf('words'))).toEqual(['door "open"']);
});

test('keys work at once after a save, and the editor learns of those that never will', async () => {
  const on = (id: string, accelerator: string) =>
    action(id, 'hotkey', { accelerator }, { type: 'log', text: 'pressed' });
  // Trimmed, the first two are one combination, registered once for both actions. The bare A is
  // refused before it gets to the keyboard, which would have accepted it.
  await save(
    on('one', 'Ctrl+1'),
    on('two', ' Ctrl+1 '),
    on('taken', 'Ctrl+T'),
    on('odd', 'Ctrl+what'),
    on('typing', 'A'),
  );
  expect(await app.request('GET /api/hotkeys/status')).toEqual({
    ok: true,
    available: true,
    registered: ['Ctrl+1'],
    failed: [
      { accelerator: 'Ctrl+T', reason: 'in_use' },
      { accelerator: 'Ctrl+what', reason: 'invalid' },
      { accelerator: 'A', reason: 'invalid' },
    ],
  });
  const press = keyboard.get('Ctrl+1');
  await app.request('POST /api/settings', { actions: { enabled: true } });
  // The same function as before: a save that changes no keys doesn't register them anew.
  expect(keyboard.get('Ctrl+1')).toBe(press);
  press?.();
  await Promise.all([runsOf('one'), runsOf('two')]);
  await save();
  expect(keyboard.size).toBe(0);
});
