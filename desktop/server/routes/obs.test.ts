import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ActionStep } from '#shared/settings/actions.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type ObsStandIn, startObs } from '../../../test/services/obs.ts';
import { until } from '../../../test/until.ts';

/**
 * Mixes a curly apostrophe, straight quotes, a space and an emoji, so a name that gets escaped,
 * cut or normalised on its way no longer matches.
 */
const NAME = 'Ann’s "best" 🎮';

let obs: ObsStandIn;
let app: RunningServer;

beforeAll(async () => {
  obs = await startObs();
  app = await startServer();
});
afterAll(async () => {
  await app.end();
  await obs.stop();
});

/** Saves the link to OBS as the actions page does. */
const save = (password: string) =>
  app.request('POST /api/settings', {
    actions: { obs: { enabled: true, host: 'localhost', port: obs.port, password } },
  });
/**
 * Gives the status along with the body, which the tests need to compare refusals such as 400 and
 * 503.
 */
const post = (path: string, body: object) =>
  fetch(app.address + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  }).then(async answer => ({ status: answer.status, body: await answer.json() }));

/** Runs these steps as an action, and answers what each had to say. */
async function run(...steps: Partial<ActionStep>[]) {
  // Steps are numbered s0, s1 and so on; an id in the step itself would win, as it is spread last.
  const events = steps.map((step, index) => ({ id: `s${index}`, ...step }));
  await app.request('POST /api/settings', {
    actions: { items: [{ id: 'a', name: 'A', triggers: [], events }] },
  });
  // With the history emptied before the run, the first entry to appear belongs to this run, so
  // `history[0]` needs no further check.
  await app.request('DELETE /api/actions/history');
  await app.request('POST /api/actions/run/:id', {}, '/api/actions/run/a');
  let lines: string[] = [];
  // Ends once the history has an entry. A step with an outcome reads like `failed: obs error:
  // ...`, one without gives its bare text.
  await until(async () => {
    const { history } = await app.request('GET /api/actions/history');
    lines = history[0]?.steps.map(({ text, outcome }) => (outcome ? `${outcome}: ${text}` : text)) ?? [];
    return history.length;
  });
  return lines;
}

test('the link follows its settings, and pages read what keeps it away', async () => {
  expect(await app.request('GET /api/obs/scene')).toEqual({ connected: false, scene: '' });
  // A blank name is refused before the connection is looked at, hence 400 here although OBS isn't
  // connected either.
  expect(await post('/api/obs/scene', { name: ' ' })).toEqual({
    status: 400,
    body: { error: 'Pick a scene' },
  });
  expect(await post('/api/obs/stream/start', {})).toMatchObject({
    status: 503,
    body: { error: 'OBS is not connected', status: { connected: false } },
  });
  expect(await run({ type: 'obs_scene', scene: 'Live' }, { type: 'obs_stream' })).toEqual([
    'failed: obs error: OBS not connected',
    'failed: obs stream start not done: OBS is not connected',
  ]);

  const page = await app.openPage();
  // A wrong password shows that OBS is there but refuses the app: `connected` stays false with the
  // kind `password`, and the stream status still says that OBS is running.
  await save('wrong');
  await page.got('obsStatus', 3);
  expect(await app.request('GET /api/obs/status')).toMatchObject({ connected: false, kind: 'password' });
  expect((await app.request('GET /api/obs/stream/status')).status.running).toBe(true);
  await save(obs.state.password);
  await until(async () => (await app.request('GET /api/obs/status')).connected);
  // The pushed frame is awaited separately from the HTTP status, since one can change before the
  // other arrives.
  await until(() => page.of('obsStream').at(-1)?.status.connected);
  // Settings with the password were saved while this page was listening, so its collected frames
  // must not contain it.
  expect(JSON.stringify(page.frames)).not.toContain(obs.state.password);
  page.socket.terminate();
});

test('scenes and inputs are listed and changed by whatever name they have', async () => {
  obs.state.addInput(NAME, 'text_ft2_source_v2').filters.set(NAME, true);
  const mic = obs.state.addInput(`${NAME} mic`, 'wasapi_input_capture');
  const [item] = obs.state.addScene(NAME, NAME);
  expect(await app.request('GET /api/obs/scenes')).toEqual({
    scenes: expect.arrayContaining([expect.objectContaining({ sceneName: NAME, sources: [NAME] })]),
    vertical: ['Vertical'],
    verticalSources: { Vertical: ['Webcam'] },
  });
  // The microphone was added after the input called NAME, which makes NAME the last but one.
  expect((await app.request('GET /api/obs/inputs')).inputs.at(-2)).toMatchObject({ inputName: NAME });
  // The route trims the spaces around the name, so both OBS and the answer get the bare one.
  expect(await app.request('POST /api/obs/scene', { name: ` ${NAME} ` })).toEqual({ ok: true, scene: NAME });
  expect(await app.request('GET /api/obs/scene')).toEqual({ connected: true, scene: NAME });
  expect(await post('/api/obs/scene', { name: 'Nowhere' })).toMatchObject({ status: 400 });

  const place = { scene: NAME, source: NAME };
  // Covers steps that work and steps that fail in one run: the replay buffer fails, yet the
  // vertical steps after it are still carried out. The text 'FALSE' has to count as false, and
  // `{user}` has to be filled in.
  expect(
    await run(
      { type: 'obs_source_toggle', ...place },
      { type: 'obs_filter', ...place, filter: NAME, enabled: 'FALSE' },
      { type: 'obs_set_text', ...place, text: 'Hi {user}' },
      { type: 'obs_mute', source: `${NAME} mic`, muted: true },
      { type: 'obs_recording', mode: 'pause' },
      { type: 'obs_replay_buffer' },
      { type: 'obs_vertical_source', source: 'Webcam' },
      { type: 'obs_vertical_virtualcam' },
      { type: 'obs_scene', scene: 'Nowhere' },
    ),
  ).toEqual([
    `obs obs_source_toggle ${NAME}/${NAME}`,
    `obs filter ${NAME}/${NAME} = false`,
    `obs text ${NAME} -> "Hi TestUser"`,
    `obs mute ${NAME} mic=true`,
    'obs recording pause',
    'failed: obs error: OBS error code 501',
    'obs vertical toggle (on air)/Webcam',
    'obs vertical virtual camera toggle -> on',
    'failed: obs error: No source was found by the name of `Nowhere`.',
  ]);
  const input = obs.state.inputs.get(NAME)!;
  expect([item!.enabled, input.filters.get(NAME), input.settings.text, mic.muted]).toEqual([
    false,
    false,
    'Hi TestUser',
    true,
  ]);
  expect(obs.state.record.active).toBe(true);
});

test('Home starts and stops the stream, and actions hear of it', async () => {
  // The action has a trigger but no steps, so a history entry can come only from the trigger
  // having fired.
  await app.request('POST /api/settings', {
    actions: {
      items: [
        { id: 'a', name: 'A', triggers: [{ id: 't', type: 'obs_stream_started', params: {} }], events: [] },
      ],
    },
  });
  await app.request('DELETE /api/actions/history');
  await app.request('POST /api/obs/stream/start');
  await until(async () => (await app.request('GET /api/obs/stream/status')).status.active);
  await until(async () => (await app.request('GET /api/actions/history')).history.length);
  const { history } = await app.request('GET /api/actions/history');
  expect(history).toMatchObject([{ triggerSource: 'obs_stream_started', platform: 'obs' }]);

  obs.quit();
  // The loss has to be noticed before OBS opens again. Otherwise the retry route could find the
  // old connection still standing and answer without connecting anew.
  await until(async () => !(await app.request('GET /api/obs/status')).connected);
  obs.open();
  // Needs no `until`, as the route itself waits a while for the connection before it answers.
  expect(await app.request('POST /api/obs/stream/retry')).toMatchObject({
    ok: true,
    status: { connected: true },
  });
});
