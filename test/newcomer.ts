/*
 * Starts local versions of the services, a browser and the app, and returns once the page shows a
 * heading and Twitch and Kick are connected. Sign-ins and settings go into the store while the
 * server is prepared; VRChat and Ko-fi are set up through the app's own API afterwards. The
 * returned object carries every service, so a test can act on one side and look at the page on the
 * other.
 */
import { expect, vi } from 'vitest';
import type { Settings } from '#shared/settings/index.ts';
import { startBrowser } from './browser.ts';
import { startServer } from './server.ts';
import { DISCORD_LINK, startDiscord } from './services/discord.ts';
import { startKick } from './services/kick.ts';
import { startObs } from './services/obs.ts';
import { RUMBLE_LINK, startRumble } from './services/rumble.ts';
import { startSpeech } from './services/speech.ts';
import { startTiktok } from './services/tiktok.ts';
import { startTwitch } from './services/twitch.ts';
import { startVrchat } from './services/vrchat.ts';
import { CHANNEL, startYoutube } from './services/youtube.ts';
import { signIn } from './signIn.ts';

/**
 * Given to the app once and repeated in each tip, so that the two agree.
 */
const KOFI_TOKEN = 'kofi-token';

async function startServices() {
  const [twitch, kick, youtube, tiktok, rumble, obs, discord, vrchat, speech] = await Promise.all([
    startTwitch(),
    startKick(),
    startYoutube(),
    startTiktok(),
    startRumble(),
    startObs(),
    startDiscord(),
    startVrchat(),
    startSpeech(),
  ]);
  return { twitch, kick, youtube, tiktok, rumble, obs, discord, vrchat, speech };
}

/**
 * Somebody who has signed in everywhere, has set up nothing else yet, and looks at the window. YouTube, TikTok and
 * Rumble, which are live already, are read once `readAll` has switched them on.
 */
export async function startNewcomer() {
  const [services, browser] = await Promise.all([startServices(), startBrowser()]);
  const { twitch, youtube, obs, vrchat } = services;
  // Before the app exists, so the stream is already running when `readAll` connects YouTube.
  youtube.goLive();
  const { login: username, password } = vrchat.state;
  const settings = {
    actions: {
      obs: { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password },
      discord: { webhooks: [{ id: 'news', name: 'News', url: DISCORD_LINK }] },
      vrchat: { username, password, contactEmail: username },
    },
    nativeTts: {
      aliases: [{ id: 'rachel', name: 'Rachel', engine: 'elevenlabs', voice: 'r1' }],
      engines: { elevenlabs: { enabled: true, apiKey: 'key' } },
    },
  };
  // Each service brings its own part of `services`, and all parts are merged into one object; with
  // equal keys the later one would win.
  const app = await startServer({
    withPages: true,
    services: Object.assign({}, ...Object.values(services).map(one => one.services)),
    prepare(store) {
      signIn(store, twitch);
      store.updateKickAuth({ clientId: 'app', clientSecret: 'app-secret' });
      const { id: channelId, title, handle } = CHANNEL;
      store.updateYoutubeAuth({
        tokens: { access_token: 'access-0' },
        user: { channelId, title, handle, avatarUrl: '', subscriberCount: null },
      });
      store.updateSettings(settings as unknown as Settings);
    },
  });
  await app.request('POST /api/vrchat/login');
  // The second step of the login above, with the code that the local VRChat holds.
  await app.request('POST /api/vrchat/2fa', { type: 'totp', code: vrchat.state.code });
  await app.request('POST /api/kofi/config', { verificationToken: KOFI_TOKEN });
  const page = await browser.open(app.address);
  await page.getByRole('main').getByRole('heading').first().waitFor();
  // Asks again until every given id is connected, for up to 60 seconds. Other connected platforms
  // don't matter, as `arrayContaining` allows extras.
  const areRead = (...ids: string[]) =>
    vi.waitFor(async () => {
      const { platforms } = await app.request('GET /api/platforms');
      const connected = platforms.filter(({ runtime }) => runtime.connected).map(({ id }) => id);
      expect(connected).toEqual(expect.arrayContaining(ids));
    }, 60_000);
  await areRead('twitch', 'kick');
  // Being connected isn't enough for Kick: its relay needs exactly one listener, or an event sent
  // by a test could reach nobody.
  await vi.waitFor(() => expect(services.kick.relay.listeners.size).toBe(1), 60_000);

  return {
    ...services,
    app,
    browser,
    page,
    async readAll() {
      await app.request('POST /api/connections', {
        youtube: { enabled: true },
        tiktok: { enabled: true, username: 'ann' },
      });
      await app.request('POST /api/rumble/link', { url: RUMBLE_LINK });
      await areRead('youtube', 'tiktok', 'rumble');
    },
    async tipOnKofi(from_name: string, amount: string) {
      const tip = { type: 'Donation', from_name, amount, currency: 'USD', verification_token: KOFI_TOKEN };
      // Ko-fi posts a form with the JSON in its `data` field. With `URLSearchParams` as the body,
      // `fetch` sets the matching content type.
      const body = new URLSearchParams({ data: JSON.stringify(tip) });
      await fetch(`${app.address}/api/webhooks/kofi`, { method: 'POST', body });
    },
    async stop() {
      // From the outside in: the page goes before the app it talks to, and the app before its
      // services.
      await browser.stop();
      await app.end();
      await Promise.all(Object.values(services).map(one => one.stop()));
    },
  };
}
export type Newcomer = Awaited<ReturnType<typeof startNewcomer>>;
