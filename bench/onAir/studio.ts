/*
 * Builds the surroundings of a streamer with everything switched on and hands back the controls to
 * run, disturb and end them. The services start first, their addresses are led over a network that
 * can be cut, and the app gets those instead of the real ones. Settings, account page, deck and
 * browser pages follow once the app runs. Folder, ports and the list of shown lines outlive the
 * app, so it can be killed and started again in the same place.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { USUAL_OUTPUT } from '#shared/relay/output.ts';
import { type RunningApp, startApp } from '../../test/app.ts';
import { startStreamer } from '../../test/evening/streamer.ts';
import { connectPage, type TestPage } from '../../test/livePage.ts';
import { freePort } from '../../test/ports.ts';
import { startObs } from '../../test/services/obs.ts';
import { startPlatform } from '../../test/services/platform.ts';
import { startSendaro } from '../../test/services/sendaro.ts';
import { startSpotify } from '../../test/services/spotify.ts';
import { startStreamDeck } from '../../test/services/streamDeck.ts';
import { makeVideo } from '../../test/services/streamer.ts';
import type { Vitals } from '../hours/probe.ts';
import { startBrowser } from '../overlay.ts';
import { createNetwork } from './network.ts';

export const PLATFORMS = 10;
const PAGES = [
  ...['/', '/?obs=1', '/?view=desktopchat'],
  ...['alertbox', 'eventlist', 'goals', 'labels', 'timer', 'nowplaying', 'emotewall', 'giftalert'].map(
    view => `/?view=${view}`,
  ),
];

/**
 * Looks again every 100 ms and has no time limit; an error thrown by the check ends the wait.
 */
export async function until(check: () => unknown) {
  while (!(await check())) await new Promise(resolve => setTimeout(resolve, 100));
}

/** A streamer who has everything on: the app with all its stand-ins, its pages and ten platforms to stream to. */
export async function startStudio() {
  const films = mkdtempSync(join(tmpdir(), 'bench-'));
  const film = join(films, 'film.mp4');
  makeVideo(film, 10);
  const [spotify, sendaro, obs] = await Promise.all([startSpotify(), startSendaro(), startObs()]);
  // Chosen once for all starts, so that pages and deck find the app at the same address after a
  // kill.
  const [probe, port] = [await freePort(), await freePort()];
  const platforms = await Promise.all(Array.from({ length: PLATFORMS }, () => startPlatform()));
  const network = createNetwork();
  // Each platform is reached over the network, which is why losing it stops all ten streams.
  const destinations = await Promise.all(
    platforms.map(async ({ server, state: { key } }, id) => ({
      id: `p${id}`,
      platform: 'custom',
      name: `Place ${id}`,
      enabled: true,
      key,
      server: await network.over(server),
    })),
  );
  const video = { id: 'film', name: 'Film', source: film, file: film, seconds: 10, bytes: 1e6 };
  const account = await network.over(sendaro.address);
  const streamer = await startStreamer({
    spotifyAuth: { clientId: 'client', tokens: { access_token: 'key', refresh_token: 'refresh' } },
    relay: {
      destinations,
      videos: [{ ...video, made: USUAL_OUTPUT }],
      cloud: { ...sendaro.signIns.state.signIn, url: account },
    },
  });
  const services: Record<string, string> = { sendaro: account };
  const reached = { ...streamer.addresses, ...spotify.services };
  // One entry per service, each led over the network; OBS is missing here, as it runs on the same
  // PC and stays reachable during an outage.
  for (const [name, address] of Object.entries(reached)) services[name] = await network.over(String(address));

  // Replaced by each start, so others must ask for the current one through the function below and
  // not hold on to it.
  let app!: RunningApp;
  let page!: TestPage;
  /** What pages were shown as new, over all starts of the app. */
  const shown: string[] = [];
  // Serves the first start and the one after a kill. The probe is loaded with a factor of 1, so it
  // reports its figures while time passes as usual.
  async function start() {
    app = await startApp({
      folder: streamer.folder,
      port,
      services,
      env: {
        NODE_OPTIONS: `--import ${import.meta.resolve('../hours/probe.ts')}`,
        PROBE_PORT: String(probe),
        PROBE_FACTOR: '1',
        PROBE_FROM: String(Date.now()),
      },
    });
    page = await connectPage(port);
    page.socket.on('message', data => {
      const { type, message } = JSON.parse(String(data));
      // Events come as chat messages too, but are not lines that a viewer wrote.
      if (type === 'chat' && message.kind !== 'event') shown.push(message.text);
    });
  }
  await start();
  await app.request('POST /api/settings', {
    actions: { obs: { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password } },
    relay: { where: 'pc', enabled: true, protection: true },
    music: { enabled: true },
  });
  // The account's page can be opened only when the app has linked itself to the account.
  await until(() => sendaro.link.links.size === 1);
  const website = sendaro.link.openPage('one');
  const deck = await startStreamDeck({ port });
  const browser = await startBrowser();
  for (const path of PAGES) {
    const opened = await browser.newPage();
    await opened.route(/^https:/, route => route.fulfill({ status: 404 }));
    await opened.goto(app.address + path);
  }

  return {
    streamer,
    spotify,
    platforms,
    network,
    website,
    deck,
    shown,
    /** The one that runs. */
    app: () => app,
    relay: async () => (await app.request('GET /api/relay/status')).status,
    vitals: async (): Promise<Vitals> => (await fetch(`http://127.0.0.1:${probe}`)).json(),
    // SIGKILL leaves the app no chance to save anything on its way out. The new one gets the same
    // folder and has to go on from what lies there.
    async killApp() {
      page.socket.terminate();
      await app.stop('SIGKILL');
      await start();
    },
    // From the outside in: pages and deck let go first, then the app ends, and the network and the
    // services it used go last.
    async stop() {
      await browser.close();
      await deck.stop();
      page.socket.terminate();
      await app.stop();
      network.stop();
      await Promise.all([streamer, spotify, sendaro, obs, ...platforms].map(one => one.stop()));
      rmSync(films, { recursive: true });
    },
  };
}
export type Studio = Awaited<ReturnType<typeof startStudio>>;
