import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type ObsStandIn, startObs } from '../../../test/services/obs.ts';
import { type StreamDeck, startStreamDeck } from '../../../test/services/streamDeck.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';

let obs: ObsStandIn;
let twitch: Twitch;
let app: RunningServer;
let deck: StreamDeck;
const opened: string[] = [];

beforeAll(async () => {
  [obs, twitch] = await Promise.all([startObs(), startTwitch()]);
  obs.state.addScene('Be right back');
  const { id, login, display_name } = twitch.state.me;
  app = await startServer({
    services: twitch.services,
    windows: { openAppPage: page => void opened.push(page) },
    prepare(store) {
      store.updateTwitchAuth({
        clientId: 'client',
        tokens: { access_token: 'key' },
        user: { user_id: id, login, display_name },
      });
      store.updateSettings({
        actions: {
          obs: { enabled: true, host: 'localhost', port: obs.port, password: obs.state.password },
          items: [
            { id: 'a1', name: 'Hype & <b>', enabled: true, queue: 'default', triggers: [], events: [] },
            { id: 'a2', name: 'Asleep', enabled: false, queue: 'default', triggers: [], events: [] },
          ],
        },
      });
    },
  });
  deck = await startStreamDeck({ port: app.port });
});
afterAll(async () => {
  await deck.stop();
  await app.end();
  await Promise.all([obs.stop(), twitch.stop()]);
});

/** The key says so with the next pictures. */
const shows = async (context: string, words: string) => {
  await expect
    .poll(async () => {
      await deck.look();
      return deck.says(context);
    })
    .toBe(words);
};

test('a key shows what is true, whoever changed it', async () => {
  await shows('golive', 'Go live');
  await shows('scene-2', 'Live On screen');
  expect(await deck.press('scene-1')).toEqual({ ok: true });
  await shows('scene-1', 'Starting soon On screen');
  expect(obs.state.scene).toBe('Starting soon');
  await shows('mic', 'Mic On');
  expect(await deck.press('mic')).toEqual({ ok: true });
  await shows('mic', 'Mic Muted');
  obs.state.inputs.get('Mic/Aux')!.muted = false;
  obs.tell('InputMuteStateChanged', { inputName: 'Mic/Aux', inputMuted: false });
  await shows('mic', 'Mic On');
  await shows('action-1', 'Hype &amp; &lt;b&gt;');
  expect(await deck.press('action-2')).toEqual({ ok: false, text: 'Off' });
  expect(await deck.press('action-1')).toEqual({ ok: true, text: 'Started' });
});
