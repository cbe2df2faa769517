import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type ObsStandIn, startObs } from '../../../test/services/obs.ts';
import { startSendaro } from '../../../test/services/sendaro.ts';
import { type StreamDeck, startStreamDeck } from '../../../test/services/streamDeck.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';

let obs: ObsStandIn;
let twitch: Twitch;
let app: RunningServer;
let deck: StreamDeck;
let plus: StreamDeck;
const opened: string[] = [];

// The order follows what each part needs: the port and password of OBS and the Twitch account go
// into the store, and the decks need the port of the server.
beforeAll(async () => {
  [obs, twitch] = await Promise.all([startObs(), startTwitch()]);
  obs.state.addScene('Be right back');
  const { id, login, display_name } = twitch.state.me;
  const action = { queue: 'default', triggers: [], events: [] };
  app = await startServer({
    services: twitch.services,
    windows: { openAppPage: page => void opened.push(page) },
    // Several entries are here as cases for later tests: a Kick destination that is switched off,
    // an action whose name needs escaping, and an action that is disabled.
    prepare(store) {
      store.updateTwitchAuth({
        clientId: 'client',
        tokens: { access_token: 'key' },
        user: { user_id: id, login, display_name },
      });
      store.setRelayDestinations([{ id: 'one', platform: 'kick', key: 'k', enabled: false }]);
      store.updateSettings({
        relay: { where: 'pc' },
        actions: {
          obs: { enabled: true, host: 'localhost', port: obs.port, password: obs.state.password },
          items: [
            { id: 'a1', name: 'Hype & <b>', enabled: true, ...action },
            { id: 'a2', name: 'Asleep', enabled: false, ...action },
          ],
        },
      });
    },
  });
  deck = await startStreamDeck({ port: app.port });
  plus = await startStreamDeck({ port: app.port, model: 'plus' });
});
// Taken down from the outside in: decks before the server they call, and the server before the
// services it is connected to.
afterAll(async () => {
  await Promise.all([deck.stop(), plus.stop()]);
  await app.end();
  await Promise.all([obs.stop(), twitch.stop()]);
});

/** The key says so with the next pictures. */
const shows = (context: string, words: string, on = deck) =>
  expect
    .poll(async () => {
      // Each try asks for new pictures before it reads the words. The pattern is anchored at both
      // ends, so "Mic On" doesn't pass for "Mic", and `words` may hold regular expression signs
      // such as `\\d`.
      await on.look();
      return on.says(context);
    })
    .toMatch(new RegExp(`^${words}$`));
/**
 * Counts over the whole run, as nothing here empties `asked`. An exact number therefore holds only
 * while no earlier test has started the stream.
 */
const starts = () => obs.asked.filter(({ type }) => type === 'StartStream').length;

test('a key shows what is true, whoever changed it, and does what it showed', async () => {
  await shows('scene-2', 'Live On screen');
  expect(await deck.press('scene-1')).toEqual({ ok: true });
  await shows('scene-1', 'Starting soon On screen');
  await shows('mic', 'Mic On');
  expect(await deck.press('mic')).toEqual({ ok: true });
  await shows('mic', 'Mic Muted');
  obs.state.inputs.get('Mic/Aux')!.muted = false;
  // The deck hasn't heard of it yet: what it shows is "Muted", so the press brings the sound back.
  expect(await deck.press('mic')).toEqual({ ok: true });
  expect(obs.state.inputs.get('Mic/Aux')!.muted).toBe(false);

  // The words are read from the drawn picture, where the name has to stand escaped; a raw `<b>`
  // would become part of the markup.
  await shows('action-1', 'Hype &amp; &lt;b&gt;');
  expect(await deck.press('action-1')).toEqual({ ok: true, text: 'Started' });
  // Slots count from one. The setup has two actions, so the second is the disabled one and the
  // third has nothing in it, and each refusal has its own word.
  expect(await deck.press('action-2')).toEqual({ ok: false, text: 'Off' });
  expect(await deck.press('action-3')).toEqual({ ok: false, text: 'Empty' });
  expect(await deck.press('replay')).toEqual({ ok: false, text: 'Replay off' });
});

test('no single press ends the stream, and a second one never starts it', async () => {
  await shows('golive', 'Go live');
  expect(await deck.pressOnce('golive')).toEqual({ ok: true, text: 'Going live' });
  await expect.poll(() => obs.state.stream.active).toBe(true);
  // What was pressed shows its answer for a moment.
  await shows('golive', 'End stream Live 0:\\d\\d');
  // `pressOnce` stops at the question, while `press`, used further down, carries the key through
  // to its result.
  expect(await deck.pressOnce('golive')).toEqual({ confirm: true });
  expect(obs.state.stream.active).toBe(true);
  await deck.look();
  expect(deck.says('golive')).toBe('Press again');

  // It ends by itself before the second press.
  obs.state.stream.active = false;
  obs.tell('StreamStateChanged', { outputActive: false, outputState: 'OBS_WEBSOCKET_OUTPUT_STOPPED' });
  // Waits until the app itself has taken in the end. A press before that could still meet a stream
  // that the app holds for live.
  await expect.poll(async () => (await app.request('GET /api/obs/stream/status')).status.active).toBe(false);
  // The key was asking to end the stream, so this press must not be read as "Go live". The single
  // StartStream on the next line proves that it wasn't.
  expect(await deck.pressOnce('golive')).toEqual({ ok: true, text: 'Already ended' });
  expect(starts()).toBe(1);

  // The new look replaces the question on the key, so the next press counts as a fresh start.
  await deck.look();
  await deck.pressOnce('golive');
  await expect.poll(() => obs.state.stream.active).toBe(true);
  expect(await deck.press('golive')).toEqual({ ok: true, text: 'Stream ended' });
  await expect.poll(() => obs.state.stream.active).toBe(false);
});

test('a key that says "Hidden" has hidden it from viewers, in a group and in studio mode too', async () => {
  const { state } = obs;
  await deck.press('scene-2');
  state.addGroup('Live', 'Frame', 'Face');
  // In studio mode viewers see `aired`, not the scene of the same name, so it has to be a separate
  // copy. It is taken after the group was added, so that the group is on air too.
  const aired = structuredClone(state.scenes.get('Live')!);
  state.studio = { preview: 'Starting soon', aired };
  for (const source of ['Webcam', 'Face']) {
    // The key is put on the deck for this source alone, under a context of the same name, and
    // taken off at the end of the round.
    deck.keys.set(source, { id: 'source', settings: { source } });
    await shows(source, `${source} Showing`);
    await deck.press(source);
    await shows(source, `${source} Hidden`);
    deck.keys.delete(source);
  }
  expect(state.studio.aired.find(({ source }) => source === 'Webcam')?.enabled).toBe(false);
  expect(state.groups.get('Frame')).toMatchObject([{ enabled: false }]);
  // Studio mode would otherwise carry over into the tests below.
  state.studio = null;
});

test('OBS that counts anew after a crash begins no new stream', async () => {
  // Twitch says the stream began 3,600,000 ms ago, one hour, while OBS has only just started
  // counting. The key must therefore show 1:0x:xx and not 0:00.
  twitch.goLive({ started_at: new Date(Date.now() - 3_600_000).toISOString() });
  await deck.pressOnce('golive');
  await shows('golive', 'End stream Live 1:0\\d:\\d\\d');
  await deck.press('golive');
  twitch.endStream();
});

test('a mic that stands in a scene is found as well, but never one of two that are heard', async () => {
  const { state } = obs;
  const before = { scene: state.scene, special: state.specialInputs };
  // Without a special mic the key has to look in the scene on air. Interview holds two and gives
  // none, Talk holds only Yeti and gives that one, and "Old mic" stands in no scene at all.
  state.specialInputs = { desktop1: 'Desktop Audio', mic1: null };
  for (const name of ['Yeti', 'Guest', 'Old mic']) state.addInput(name, 'wasapi_input_capture');
  state.addScene('Talk', 'Yeti');
  state.addScene('Interview', 'Yeti', 'Guest');
  state.scene = 'Interview';
  await shows('mic', 'Mic No mic found');
  state.scene = 'Talk';
  await shows('mic', 'Mic On');
  expect(await deck.press('mic')).toEqual({ ok: true });
  expect(state.inputs.get('Yeti')!.muted).toBe(true);

  // Nobody has to think of it who comes back from a break by another key.
  state.inputs.get('Yeti')!.muted = false;
  await deck.pressOnce('golive');
  await shows('brb', 'Break');
  expect(await deck.press('brb')).toEqual({ ok: true });
  // The break scene was added without sources, so Yeti isn't heard there and the break leaves it
  // unmuted.
  expect([state.scene, state.inputs.get('Yeti')!.muted]).toEqual(['Be right back', false]);
  await shows('brb', 'End break On break');
  await deck.press('brb');
  await deck.press('golive');
  await shows('golive', 'Go live');

  // The scene and the special inputs go back before the added ones are deleted, so the state
  // doesn't point at something that is gone. The last line waits until the key has found the first
  // mic again.
  Object.assign(state, { scene: before.scene, specialInputs: before.special });
  for (const name of ['Talk', 'Interview']) state.scenes.delete(name);
  for (const name of ['Yeti', 'Guest', 'Old mic']) state.inputs.delete(name);
  await shows('mic', 'Mic On');
});

test('a break mutes the mic and gives back what was there before', async () => {
  const mic = obs.state.inputs.get('Mic/Aux')!;
  expect(await deck.press('brb')).toEqual({ ok: false, text: 'When live' });
  await deck.press('scene-2');
  await deck.pressOnce('golive');
  await shows('brb', 'Break');
  await deck.press('brb');
  // This mic is a special input, which OBS plays in every scene. Changing the scene doesn't
  // silence it, so the break has to mute it.
  expect([obs.state.scene, mic.muted]).toEqual(['Be right back', true]);
  await shows('brb', 'End break On break');
  await deck.press('brb');
  expect([obs.state.scene, mic.muted]).toEqual(['Live', false]);

  // Back by another key, and away again: it is still the break that has muted the mic.
  await deck.press('brb');
  await deck.press('scene-2');
  await shows('brb', 'Break');
  await deck.press('brb');
  await shows('brb', 'End break On break');
  await deck.press('brb');
  // Had the second break taken the mute it found for the streamer's own, it would have given that
  // back and the mic would still be muted here.
  expect([obs.state.scene, mic.muted]).toEqual(['Live', false]);
  await deck.press('golive');
});

test('chat, speech and platforms follow the switches that other pages have too', async () => {
  await shows('slow', 'Slow mode Off');
  await deck.press('slow');
  await shows('slow', 'Slow mode On, 10s');
  // Another deck, without that key, changes nothing of what this one shows.
  await plus.look();
  await deck.press('slow');
  await shows('slow', 'Slow mode Off');
  // Only the first press is sent, so the chat isn't cleared.
  expect(await deck.pressOnce('cleartwitch')).toEqual({ confirm: true });
  await shows('platform-kick', 'Kick Off');
  expect(await deck.press('platform-kick')).toEqual({ ok: false, text: 'Sendaro off' });

  const { store } = app;
  store.updateSettings({ tts: { twitch: { enabled: true }, kick: { enabled: false } } });
  await shows('ttstoggle', 'TTS On');
  await deck.press('ttstoggle');
  await shows('ttstoggle', 'TTS Off');
  await deck.press('ttstoggle');
  // Off and on again brings back the same platforms, not all of them: Twitch returns, and Kick,
  // which was off before, stays off.
  expect([store.settings.tts.twitch?.enabled, store.settings.tts.kick?.enabled]).toEqual([true, false]);
  expect(await deck.press('poll')).toEqual({ ok: false, text: 'Open Polls' });
});

test('a stream that the cloud sends out is live on the keys too', async () => {
  const sendaro = await startSendaro();
  // The cloud's sign-in goes into the store of this server alone; the shared one has its relay set
  // to `pc`.
  const inCloud = await startServer({
    services: { sendaro: sendaro.address },
    prepare: store => store.setRelayCloud(sendaro.signIns.newSignIn()),
  });
  const away = await startStreamDeck({ port: inCloud.port });
  await inCloud.request('POST /api/relay/destinations', { platform: 'twitch' });
  sendaro.relay.status.ingestSource = 'phone';
  sendaro.relay.phone(5400);
  await shows('golive', 'End stream Live 0:\\d\\d', away);
  await shows('platform-twitch', 'Twitch Live', away);
  expect(await away.press('platform-twitch')).toEqual({ ok: true });
  expect(sendaro.relay.status.destinations[0]!.enabled).toBe(false);
  // With no platform left, nobody would see it.
  sendaro.relay.status.destinations[0]!.enabled = true;
  sendaro.relay.phone(5400);
  await shows('platform-twitch', 'Twitch Live', away);
  expect(await away.press('golive')).toEqual({ ok: true, text: 'Stream ended' });
  expect(sendaro.relay.status.refused?.why).toBe('ended');
  await shows('golive', 'Go live Your phone', away);
  // The video comes from the phone, so the key can end such a stream but can't begin one.
  expect(await away.pressOnce('golive')).toEqual({ ok: false, text: 'Use your phone' });
  await away.stop();
  await inCloud.end();
  await sendaro.stop();
});

test('a preview takes no commands, which wait for the plugin', async () => {
  const draw = (body: object) => app.request('POST /api/deck/render', body);
  // More keys than one request may draw: 250 are sent and 200 pictures come back.
  const keys = Array.from({ length: 250 }, (_, index) => ({ context: `k${index}`, id: 'scene' }));
  // The theme doesn't exist and `closed` has the wrong type. Neither fails the request: the answer
  // falls back to `prism` and to an empty object.
  const sample = await draw({ keys, theme: 'made up', preview: true, sample: true, closed: false });
  expect(sample).toMatchObject({ theme: 'prism', closed: {}, commands: [] });
  expect(Object.keys(sample.images)).toHaveLength(200);
  expect(decodeURIComponent(sample.images.k0!)).toContain('>Gameplay<');
  // What looks as before is the same picture.
  const again = await draw({ keys, preview: true, sample: true, closed: false });
  expect(again.images.k0).toBe(sample.images.k0);

  // Drops the commands of earlier looks, so the check at the end sees only what this test caused.
  deck.commands.length = 0;
  plus.state.isPluggedIn = false;
  expect(await app.request('POST /api/deck/show')).toEqual({ ok: true });
  // The preview asks before the deck does. If it took the waiting command, the deck's look below
  // would come back with none.
  expect((await draw({ preview: true })).commands).toEqual([]);
  await deck.look();
  expect(deck.commands).toEqual(['showProfile']);
});

test('dials add up their turns', async () => {
  await shows('vol-mic', 'Mic 100%', plus);
  // Ten ticks down at once take the dial from 100% to 80%, two points each. OBS gets the cube of
  // the shown level: 0.8 to the third is 0.512.
  await Promise.all(Array.from({ length: 10 }, () => plus.turn('vol-mic', -1)));
  expect(obs.state.inputs.get('Mic/Aux')!.volume).toBeCloseTo(0.8 ** 3);
  // Turns that come close together are joined, so OBS is asked fewer times than the dial was
  // turned.
  expect(obs.asked.filter(({ type }) => type === 'SetInputVolume').length).toBeLessThan(10);
  await shows('vol-mic', 'Mic 80%', plus);
  // A turn only chooses the scene on the dial. What is on air stays "Live" until the push.
  await plus.turn('scenes', 1);
  await shows('scenes', 'Scene Be right back', plus);
  expect(obs.state.scene).toBe('Live');
  await plus.push('scenes');
  expect(obs.state.scene).toBe('Be right back');
});
