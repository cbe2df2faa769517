import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RunningApp } from '../app.ts';
import { startKick } from '../services/kick.ts';
import { RUMBLE_LINK, startRumble } from '../services/rumble.ts';
import { STREAMELEMENTS_TOKEN, startStreamelements } from '../services/streamelements.ts';
import { STREAMLABS_TOKEN, startStreamlabs } from '../services/streamlabs.ts';
import { startTiktok } from '../services/tiktok.ts';
import { startTwitch } from '../services/twitch.ts';
import { CHANNEL, startYoutube } from '../services/youtube.ts';

/** What counts the viewers' support, each for one kind. */
const GOALS = ['donations', 'bits', 'subs', 'follows', 'tiktok_coins'] as const;

/**
 * A streamer who is live everywhere at once, with the data folder of an app that is signed in to it all. `more`: what
 * else stands in its config.
 */
export async function startStreamer(more: object = {}) {
  const [twitch, kick, youtube, tiktok, rumble, streamlabs, streamelements] = await Promise.all([
    startTwitch(),
    startKick(),
    startYoutube(),
    startTiktok(),
    startRumble(),
    startStreamlabs(),
    startStreamelements(),
  ]);
  const services = { twitch, kick, youtube, tiktok, rumble, streamlabs, streamelements };
  youtube.goLive();

  const { id: user_id, login, display_name } = twitch.state.me;
  const config = {
    connections: {
      kick: { enabled: true, channel: 'Streamer' },
      youtube: { enabled: true },
      tiktok: { enabled: true, username: 'ann' },
      rumble: { enabled: true },
    },
    twitchAuth: {
      clientId: 'client',
      tokens: { access_token: 'key' },
      user: { user_id, login, display_name },
    },
    youtubeAuth: { tokens: { access_token: 'access-0' }, user: { channelId: CHANNEL.id } },
    rumble: { apiUrl: RUMBLE_LINK },
    donations: {
      streamlabs: { enabled: true, token: STREAMLABS_TOKEN },
      streamelements: { enabled: true, token: STREAMELEMENTS_TOKEN },
    },
    settings: {
      goals: { items: GOALS.map(type => ({ id: type, type, target: 1_000_000 })) },
    },
    ...more,
  };
  const folder = mkdtempSync(join(tmpdir(), 'sendaro-evening-'));
  mkdirSync(join(folder, 'Sendaro'));
  writeFileSync(join(folder, 'Sendaro', 'config.json'), JSON.stringify(config));

  return {
    ...services,
    folder,
    /** Where the app finds it all. */
    addresses: Object.assign({}, ...Object.values(services).map(one => one.services)),
    /** The connections that carry something at once: what is sent while they are down is gone. */
    sockets: () => [twitch, kick, tiktok, streamlabs, streamelements].flatMap(({ sockets }) => [...sockets]),
    /** Whether all that is sent from now on reaches the app. */
    async isFollowedBy({ request }: Pick<RunningApp, 'request'>) {
      const [{ platforms }, tips] = await Promise.all([
        request('GET /api/diagnostics'),
        request('GET /api/donations/config'),
      ]);
      const states = [...platforms, tips.streamlabs.live, tips.streamelements.live];
      return (
        states.filter(({ state }) => state === 'connected').length === Object.keys(services).length &&
        // The app may not know yet that it has lost one.
        twitch.events.subscriptions.filter(({ status }) => status === 'enabled').length > 20 &&
        kick.chat.listening() === 1 &&
        [tiktok, streamlabs, streamelements].every(({ sockets }) => sockets.size === 1)
      );
    },
    async stop() {
      await Promise.all(Object.values(services).map(one => one.stop()));
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
export type Streamer = Awaited<ReturnType<typeof startStreamer>>;
