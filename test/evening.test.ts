import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Settings } from '../desktop/store/index.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Kick, startKick } from './services/kick.ts';
import { startTwitch, type Twitch } from './services/twitch.ts';
import { signIn } from './signIn.ts';
import { newUserData } from './store.ts';
import { until } from './until.ts';

let kick: Kick;
let twitch: Twitch;
let app: RunningServer;
const home = newUserData();

const trigger = { id: 't', type: 'stream_session_start', params: {}, cooldownMs: 0 };
/**
 * The goal begins at 7, so that a follow counted on top (8) and one counted after a reset (1) can
 * be told apart.
 */
const settings = {
  sendaro: { sessionSource: 'platforms' },
  sendaroBot: { enabled: true },
  goals: {
    items: [
      { id: 'g', title: 'Follows', type: 'follows', target: 100, resetOnStreamOnline: true, current: 7 },
    ],
  },
  actions: {
    items: [
      {
        id: 'a',
        name: 'a',
        triggers: [trigger],
        events: [{ id: 's', type: 'log', text: '[{title}] {isLive} [{uptime}]' }],
      },
    ],
  },
} as unknown as Settings;

const open = (isFirst: boolean) =>
  startServer({
    home,
    services: { ...twitch.services, ...kick.services },
    prepare(store) {
      // The second start gets no settings, so all it knows is what the first one left in the
      // folder.
      if (!isFirst) return;
      signIn(store, twitch);
      store.updateConnections({ kick: { enabled: false, channel: 'Streamer' } });
      store.updateSettings(settings);
    },
  });

beforeAll(async () => {
  [kick, twitch] = await Promise.all([startKick(), startTwitch()]);
  app = await open(true);
});
afterAll(async () => {
  await app.end();
  await Promise.all([kick.stop(), twitch.stop()]);
  home.remove();
});

const isLive = async (platform: string) =>
  (await app.request('GET /api/live-state')).platforms[platform]?.live === true;
const goal = async () => (await app.request('GET /api/goals')).items[0]!.current;
const runs = async () =>
  (await app.request('GET /api/actions/history')).history.map(({ steps }) => steps[0]!.text);
const session = async () => (await app.request('GET /api/stream-analytics/sessions/current')).session;

test('an evening on Kick stays one, though the app is closed meanwhile and Twitch joins later', async () => {
  // The next full second, for example 6000 when it is 5400 now. The wait below lets it pass, so
  // the stream doesn't begin in the future and the follow surely comes after its start.
  const startedAt = Math.floor(Date.now() / 1000) * 1000 + 1000;
  await until(() => Date.now() > startedAt);
  kick.state.stream = { title: 'Hello world', startedAt: new Date(startedAt).toISOString(), viewers: 3 };
  // Somebody follows before the app has heard of the stream.
  await until(() => twitch.events.subscriptions.some(({ type }) => type === 'channel.follow'));
  twitch.act('channel.follow', 'Ann');
  await until(async () => (await goal()) === 8);
  await app.inWindow('POST /api/connections', { kick: { enabled: true } } as never);
  await until(() => isLive('kick'));
  await until(async () => (await runs()).length > 0);
  expect(await runs()).toEqual(['[Hello world] true [0m]']);
  // The reset took away the 7 from before the stream but kept Ann's follow, which came after the
  // stream had begun.
  expect(await goal()).toBe(1);
  // A number that neither a reset nor a follow would lead to, so a second reset after the restart
  // would show.
  app.store.updateSettings({ goals: { items: [{ ...app.store.settings.goals.items[0]!, current: 30 }] } });
  expect(await session()).toMatchObject({ platform: 'kick', title: 'Hello world', startedAt });

  await app.end();
  app = await open(false);
  await until(() => isLive('kick'));
  twitch.goLive({ title: 'On Twitch too' });
  await until(() => isLive('twitch'));
  // Twitch takes over platform and title, while the id and the start remain those of the session
  // begun on Kick.
  await expect.poll(session).toMatchObject({ id: 1, platform: 'twitch', title: 'On Twitch too', startedAt });
  // The goal was not reset again, and the action has not run since the restart.
  expect([await goal(), (await runs()).length]).toEqual([30, 0]);
  const { session: shown } = await app.request('GET /api/live-state');
  expect(shown).toEqual({ active: true, startedAt });
});
