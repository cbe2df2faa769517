import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import { fill } from '#shared/fill.ts';
import { type ObsStandIn, refuse, startObs } from '../../../test/services/obs.ts';
import { until } from '../../../test/until.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { createObsWs } from './index.ts';

let obs: ObsStandIn;
let link: ReturnType<typeof createObsWs>;
let statuses: ObsLinkStatus[];
let events: [string, object][];
let isHere: boolean;

/**
 * Stands in for the translation, so the sentences come out in their English wording and can be
 * matched below.
 */
const t = fill;
const states = () => statuses.map(({ state }) => state);
function connect({ port = obs.port, password = obs.state.password, host = '127.0.0.1' } = {}) {
  link.connect({
    host,
    port,
    password,
    onStatus: status => statuses.push(status),
    onEvent: (type, data) => events.push([type, data]),
  });
}

beforeEach(async () => {
  obs = await startObs();
  isHere = true;
  // The 10 ms step lets reconnects happen within a test. isHere is passed as a closure, so a test
  // can flip the variable while the link is in use.
  link = createObsWs({ t, retries: createBackoff({ steps: [10], floor: 0 }), isHere: () => isHere });
  statuses = [];
  events = [];
});
afterEach(async () => {
  // The link goes first, or it would take the stop for a lost OBS and keep retrying. Only the link
  // held last is ended here, so a test that makes its own must replace the old one before that is
  // connected.
  link.disconnect();
  await obs.stop();
});

test('signs in, loses OBS in the middle of a question, and finds it again by itself', async () => {
  await expect(link.getStats()).rejects.toThrow('OBS not connected');
  connect();
  // The second call leaves the first attempt, which shows as "idle" between the two "connecting"
  // states, and only one socket may remain.
  connect();
  await until(link.isConnected);
  expect(obs.sockets.size).toBe(1);
  expect(states()).toEqual(['connecting', 'idle', 'connecting', 'connected']);

  // OBS quits while the question is still open, so the wait has to end through the drop of all
  // requests and not through the five-second timeout.
  obs.answerRequest('GetStats', () => {
    obs.quit();
    return {};
  });
  await expect(link.getStats()).rejects.toThrow('OBS disconnected');
  expect(statuses.at(-1)).toMatchObject({
    state: 'disconnected',
    error: expect.stringMatching(/^OBS was closed/),
  });
  obs.open();
  await until(link.isConnected);
  expect([link.failureReason(), link.failureKind()]).toEqual([null, null]);

  link.disconnect();
  expect([statuses.at(-1)!.state, link.retryNow()]).toEqual(['idle', false]);
});

test('OBS is believed when it tells that a stream begins or ends, not when it is asked too soon', async () => {
  connect();
  await until(link.isConnected);
  // The link hands an event to its own stream tracking before it calls onEvent, so once the event
  // is in the list, the tracking knows of it too.
  const heard = (word: string) =>
    until(() =>
      events.some(([, data]) => 'outputState' in data && data.outputState === `OBS_WEBSOCKET_OUTPUT_${word}`),
    );
  obs.tell('StreamStateChanged', { outputState: 'OBS_WEBSOCKET_OUTPUT_STARTING' });
  await heard('STARTING');
  expect([(await link.getStreamStatus()).outputActive, await link.isStreaming()]).toEqual([false, true]);
  await link.startStream();
  await heard('STARTED');
  expect(await link.isStreaming()).toBe(true);
  await link.stopStream();
  await heard('STOPPED');
  // The plain request still says that the stream is active after STOPPED was heard. The next line
  // must differ, since getStreamStatus and isStreaming go by the event.
  expect((await link.request('GetStreamStatus')).outputActive).toBe(true);
  expect([(await link.getStreamStatus()).outputActive, await link.isStreaming()]).toEqual([false, false]);
});

test('an OBS that still loads its scenes isn’t there yet, and one that loads others is asked again', async () => {
  obs.quit();
  obs.open();
  connect();
  await until(() => obs.asked.length > 0);
  // The socket is open and a first question has arrived, but the link reports itself connected
  // only after OBS has answered GetVersion, so requests are still turned away.
  expect([link.isConnected(), states()]).toEqual([false, ['connecting']]);
  await expect(link.getStats()).rejects.toThrow('OBS not connected');
  await until(link.isConnected);
  expect(states()).toEqual(['connecting', 'connected']);

  obs.load();
  // The first answer is "not ready"; ask() pauses for 1000 ms and asks again within the 5000 ms it
  // has by default.
  await expect(link.getCurrentScene()).resolves.toBe('Live');
  obs.load();
  // With 500 ms, nothing would be left after the 1000 ms pause, so the refusal is passed on at
  // once instead of being retried.
  await expect(link.request('GetStats', {}, 500)).rejects.toThrow('OBS is not ready');
});

test.each([
  ['', /asks for a password/, ['connecting', 'error', 'disconnected']],
  ['wrong', /password is wrong/, ['connecting', 'disconnected']],
])('with the password "%s" the streamer reads what to do', async (password, sentence, course) => {
  connect({ password });
  await until(() => states().includes('disconnected'));
  // Retries go on every few milliseconds and add further states, so only the beginning of the list
  // is compared.
  expect(states().slice(0, course.length)).toEqual(course);
  // In the first case this is the "disconnected" status at index 2, so the closing of the socket
  // must not replace the sentence that came with "error".
  expect(statuses[course.length - 1]).toMatchObject({
    error: expect.stringMatching(sentence),
    kind: 'password',
  });

  // No new connect() is needed: the retries go on after a password failure and get in once OBS
  // asks for none.
  obs.state.password = '';
  await until(link.isConnected);
});

test('an address that makes no sense is not tried again, a closed OBS is, at once when it is seen opening', async () => {
  connect({ host: 'http://localhost' });
  expect(states()).toEqual(['error']);
  expect(link.failureReason()).toMatch(/address looks wrong/);
  expect(link.retryNow()).toBe(false);

  // With a step of ten minutes, it is retryNow and not the timer that has to bring the link back.
  link = createObsWs({ t, retries: createBackoff({ steps: [600_000] }) });
  obs.quit();
  connect();
  expect(link.retryNow()).toBe(true);
  await until(() => states().at(-1) === 'disconnected');
  obs.open();
  expect(link.retryNow()).toBe(true);
  await until(link.isConnected);
  expect(link.retryNow()).toBe(false);
  // The retryNow during the first attempt returned true but added no second "connecting". The
  // leading "error" comes from the earlier link, which wrote to the same list.
  expect(states()).toEqual(['error', 'connecting', 'disconnected', 'connecting', 'connected']);
});

test('an OBS that isn’t open is told from one that can’t be reached', async () => {
  await obs.stop();
  connect();
  // Left while it still connects.
  connect();
  await until(() => states().at(-1) === 'disconnected');
  expect(link.failureReason()).toMatch(/isn't open.* tick Enable WebSocket server\.$/);
  obs = await startObs();
});

test('a refusal passes on OBS’s words, an answer that never comes ends the wait', async () => {
  connect();
  await until(link.isConnected);
  await expect(link.setScene('Nowhere')).rejects.toThrow('No source was found by the name of `Nowhere`.');
  // This refusal carries no comment, so the message falls back to the bare code.
  await expect(link.stopStream()).rejects.toThrow('OBS error code 501');
  for (const socket of obs.sockets) socket.pause();
  await expect(link.request('GetStats', {}, 10)).rejects.toThrow('OBS request timeout');
  for (const socket of obs.sockets) socket.resume();
  // A timeout ends one wait and not the link, or this would be rejected as not connected.
  await expect(link.getCurrentScene()).resolves.toBe('Live');
});

test('a recording that runs already needs no start, and one that was stopped no stop', async () => {
  connect();
  await until(link.isConnected);
  const { state } = obs;
  // A copy, so that the two outputs don't share one active flag and each has to be switched by its
  // own call.
  state.replayBuffer = { ...state.record };
  for (const mode of ['start', 'start', 'stop', 'stop']) {
    await Promise.all([link.setRecording(mode), link.setReplayBuffer(mode)]);
    expect([state.record.active, state.replayBuffer.active]).toEqual(Array(2).fill(mode === 'start'));
  }
  await expect(link.setReplayBuffer('save')).rejects.toThrow('OBS error code 501');
});

test('an OBS whose PC went dark is noticed', async () => {
  link = createObsWs({
    t,
    retries: createBackoff({ steps: [10] }),
    silence: { askAfterMs: 20, dropAfterMs: 1000 },
  });
  connect();
  await until(link.isConnected);
  // A paused socket stays open and reports no close, so only the silence limits can reveal the
  // loss: a question after 20 ms, the drop after 1000 ms.
  for (const socket of obs.sockets) socket.pause();
  await until(() => states().includes('disconnected'));
  await until(link.isConnected);
});

test.each(['Ann’s "best" scene 🎮', '__proto__', 'a/b\\{user}'])(
  'everything may be called %s',
  async name => {
    const { state } = obs;
    state.addInput(name, 'text_ft2_source_v2', { text: '', font: { size: 64 } }).filters.set(name, true);
    const mic = state.addInput(`${name} mic`, 'wasapi_input_capture');
    const [item] = state.addScene(name, name);
    const vertical = { id: 9, source: name, enabled: true };
    state.plugin!.scenes.set(name, [vertical]);
    connect();
    await until(link.isConnected);

    await link.setScene(name);
    await until(() => events.length);
    expect([await link.getCurrentScene(), events[0]]).toEqual([
      name,
      ['CurrentProgramSceneChanged', { sceneName: name }],
    ]);
    expect((await link.listScenes())[0]!.sceneName).toBe(name);
    await link.setSourceVisible(name, name, 'toggle');
    expect(item!.enabled).toBe(false);
    await link.setSourceVisible(name, name, true);
    expect(item!.enabled).toBe(true);
    await link.setSourceFilterEnabled(name, name, 'toggle');
    await link.setInputMute(`${name} mic`, true);
    await link.setInputText(name, name);
    // The font has to survive: setting the text may change that one setting and not replace the
    // others.
    expect(state.inputs.get(name)).toMatchObject({ settings: { text: name, font: { size: 64 } } });
    expect(mic.muted).toBe(true);
    expect(state.inputs.get(name)!.filters.get(name)).toBe(false);

    expect(await link.listVerticalScenes()).toEqual(['Vertical', name]);
    await link.setVerticalScene(name);
    await link.setVerticalSourceVisible('', name, 'toggle');
    expect([state.plugin!.scene, vertical.enabled]).toEqual([name, false]);
  },
);

test('a source in a group of the scene is found, and none that only stands elsewhere', async () => {
  const [face] = obs.state.addGroup('Live', 'Frame', 'Face');
  connect();
  await until(link.isConnected);
  await link.setSourceVisible('Live', 'Face', 'toggle');
  expect(face!.enabled).toBe(false);
  // "Title" exists in the scene "Starting soon", so a search beyond "Live" and its groups would
  // wrongly find it.
  await expect(link.setSourceVisible('Live', 'Title', false)).rejects.toThrow('No scene items were found');
});

test('in studio mode viewers see at once what is hidden, and what is being prepared stays', async () => {
  const { state } = obs;
  const viewersSee = () => state.studio!.aired.filter(({ enabled }) => enabled).map(({ source }) => source);
  // What is aired is a clone, so a change to an item of the scene doesn't reach viewers by itself.
  state.studio = { preview: 'Starting soon', aired: structuredClone(state.scenes.get('Live')!) };
  state.sceneTransitions.set('Live', 'Stinger');
  connect();
  await until(link.isConnected);
  // Both run at once, and still the preview and the scene's own transition must read afterwards as
  // they did before.
  await Promise.all([
    link.setSourceVisible('Live', 'Webcam', false),
    link.setSourceVisible('Live', 'Chat', 'toggle'),
  ]);
  expect([viewersSee(), state.studio.preview]).toEqual([['Game'], 'Starting soon']);
  expect(state.sceneTransitions.get('Live')).toBe('Stinger');

  // A scene's own filter is copied with it.
  await link.setSourceFilterEnabled('Live', 'Blur', 'toggle');
  expect([state.studio.filters?.get('Blur'), state.studio.preview]).toEqual([true, 'Starting soon']);

  // This scene is only being prepared, so the change must neither put it on air nor touch what
  // viewers see.
  await link.setSourceVisible('Starting soon', 'Title', false);
  expect([state.scene, viewersSee()]).toEqual(['Live', ['Game']]);

  // While the streamer's own transition still runs, OBS takes no other.
  await link.setScene('Live');
  await link.setSourceVisible('Live', 'Game', false);
  await expect.poll(viewersSee).toEqual([]);
});

test('what the streamer hides by hand in studio mode is seen until the scene goes on air again', async () => {
  const { state } = obs;
  const live = state.scenes.get('Live')!;
  const webcam = live.find(({ source }) => source === 'Webcam')!;
  state.studio = { preview: 'Live', aired: structuredClone(live) };
  connect();
  await until(link.isConnected);
  const isSeen = async () =>
    (await link.listSceneItems('Live')).find(({ name }) => name === 'Webcam')!.isSeen;
  async function turnByHand(sceneItemEnabled: boolean) {
    webcam.enabled = sceneItemEnabled;
    const before = events.length;
    obs.tell('SceneItemEnableStateChanged', {
      sceneName: 'Live',
      sceneItemId: webcam.id,
      sceneItemEnabled,
    });
    // The list grows only after the link's studio mode has handled the event, so isSeen may be
    // asked right after this.
    await until(() => events.length > before);
  }
  await turnByHand(false);
  expect(await isSeen()).toBe(true);
  // A toggle goes by what viewers see. The item in the scene is already off, but its aired copy is
  // on, so this must hide it.
  await link.setSourceVisible('Live', 'Webcam', 'toggle');
  await until(() => state.studio!.aired.some(({ source, enabled }) => source === 'Webcam' && !enabled));
  expect(await isSeen()).toBe(false);

  await turnByHand(true);
  await turnByHand(false);
  expect(await isSeen()).toBe(false);
  await turnByHand(true);
  // The item is on again in the scene, but the scene hasn't gone on air since, so viewers still
  // don't have it.
  expect(await isSeen()).toBe(false);
  // OBS can be set to show viewers the scene itself.
  obs.answerRequest('GetSourceActive', () => ({ videoActive: true }));
  expect(await isSeen()).toBe(true);
});

test('the vertical canvas says what it lacks', async () => {
  connect();
  await until(link.isConnected);
  await expect(link.setVerticalSourceVisible('', 'Nobody', 'toggle')).rejects.toThrow(
    'No source called "Nobody" in the vertical scene',
  );
  expect(await link.setVerticalVirtualCam('toggle')).toMatchObject({ active: true });
  expect(await link.setVerticalVirtualCam('toggle')).toMatchObject({ active: false });
  // The request itself succeeds here and the refusal sits in the vendor's own data, so the error
  // names the vendor and its request.
  obs.answerRequest('CallVendorRequest', () => ({ responseData: { ok: false } }));
  await expect(link.vendorRequest('other', 'state')).rejects.toThrow('other state failed');
  obs.answerRequest('CallVendorRequest', () => refuse(600, 'No vendor was found by that name.'));
  await expect(link.listVerticalScenes()).rejects.toThrow('Vertical needs the Sendaro for OBS plugin (');
});

test('tells with each state where an OBS on another PC is', async () => {
  connect();
  await until(link.isConnected);
  // The cable is out, and its address gone with it.
  isHere = false;
  // Having once been seen as this PC, the link keeps to that until the next connect(), which
  // resets it. That is why the same host counts as another PC below.
  expect([link.elsewhere(), statuses.at(-1)!.elsewhere]).toEqual(['', '']);
  connect();
  await until(link.isConnected);
  const address = `127.0.0.1:${obs.port}`;
  expect([link.elsewhere(), statuses.at(-1)!.elsewhere]).toEqual([address, address]);
  link.disconnect();
  expect(link.elsewhere()).toBe('');
});
