/*
 * Drives readSounds through a real connection to a local OBS service, so the walk through scenes
 * and the mute and volume requests are tested together. Each test gets a fresh service, while one
 * link object is connected and disconnected around it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type ObsStandIn, startObs } from '../../../../test/services/obs.ts';
import { until } from '../../../../test/until.ts';
import { createObsWs } from '../../../connectors/obsWs/index.ts';
import { readSounds } from './obsSounds.ts';

let obs: ObsStandIn;
const link = createObsWs({ t: text => text });

beforeEach(async () => {
  obs = await startObs();
  const { port, state } = obs;
  link.connect({ host: '', port, password: state.password, onStatus() {}, onEvent() {} });
  // Connecting doesn't wait for the link, and a test that asked too early would fail.
  await until(link.isConnected);
});
afterEach(async () => {
  link.disconnect();
  await obs.stop();
});

test('without a mic, viewers hear what the scene plays, wherever in it that stands', async () => {
  const { state } = obs;
  state.specialInputs = {};
  for (const name of ['Video', 'Loop', 'Hidden']) state.addInput(name, 'ffmpeg_source');
  state.inputs.get('Loop')!.muted = true;
  state.addInput('Camera', 'dshow_input');
  state.addInput('Tips', 'browser_source', { reroute_audio: true });
  state.addInput('Capture', 'wasapi_input_capture').muted = true;
  state.addScene('Within', 'Tips', 'Capture');
  state.addScene('Clips', 'Within', 'Loop', 'Camera', 'Hidden').at(-1)!.enabled = false;
  state.addGroup('Clips', 'Frame', 'Video');
  state.scene = 'Clips';
  const heard = (await readSounds(link)).map(({ name, kind }) => `${kind}: ${name}`);
  expect(heard.sort()).toEqual(['camera: Camera', 'mic: Capture', 'other: Tips', 'other: Video']);

  // Hiding the item that holds Video must silence it, though Video itself is unchanged.
  state.scenes.get('Clips')!.at(-1)!.enabled = false;
  expect((await readSounds(link)).map(({ name }) => name)).not.toContain('Video');
});

test('a scene that stands in many others is looked at once', async () => {
  const { state } = obs;
  state.specialInputs = {};
  state.addInput('Video', 'ffmpeg_source');
  state.addScene('Scene 0', 'Video');
  for (let level = 1; level < 20; level++) {
    state.addScene(`Scene ${level}`, `Scene ${level - 1}`, `Scene ${level - 1}`);
  }
  // Each scene holds the one below twice, so without the set of scenes already looked at, Scene 0
  // would be read 2^19 = 524288 times.
  state.scene = 'Scene 19';
  expect((await readSounds(link)).map(({ name }) => name)).toEqual(['Video']);
});
