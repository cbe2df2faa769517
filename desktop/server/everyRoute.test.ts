/*
 * Starts the server once with marked texts for secrets, then asks every route it finds in the
 * Express router. The first test asks as a foreign website would and expects refusals; the second
 * asks as a local program and searches answers, frames and log lines for the marks. Because the
 * routes are read from the router, one that is added to the app later is tested without being
 * listed here.
 */
import { request } from 'node:http';
import express, { type Express } from 'express';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { isObject, isText } from '#shared/settings/rules.ts';
import { connectPage } from '../../test/livePage.ts';
import { type RunningServer, startServer } from '../../test/server.ts';
import { isSecretText } from '../store/secretNames.ts';
import { isWebhook } from './gates.ts';

/** What the streamer types into an open box. */
const SHOWN = ['supabaseUrl'];
/** Where links of other sites lead; none of these changes anything. */
const FOR_LINKS =
  /^\/(?:(?:twitch|youtube|kick|spotify)-callback|alert-media\/|download\/|api\/relay\/cloud\/link\/done$)/;

let app: RunningServer;
let routes: { method: string; path: string }[];
const printed: string[] = [];
/**
 * Called before the server starts too, so that what it prints while starting is searched as well.
 */
const listen = () => {
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => void printed.push(words.join(' ')));
  }
};

/** Gives every secret of the settings a text that is found again wherever it turns up. */
function plant(node: object, parent = '') {
  for (const [name, value] of Object.entries(node)) {
    if (isObject(value)) plant(value, name);
    else if (isText(value) && isSecretText(name, parent) && !SHOWN.includes(name)) {
      // The mark carries its place: a secret `token` inside `obs` becomes `HUSH-obs-token`, so a
      // hit tells which setting got out.
      Object.assign(node, { [name]: `HUSH-${parent}-${name}` });
    }
  }
}

beforeAll(async () => {
  listen();
  // The spy lets the calls through and remembers the app they were made on, which is how the
  // router is reached below.
  const use = vi.spyOn(express.application, 'use');
  app = await startServer({
    prepare(store) {
      const tokens = { access_token: 'HUSH-sign-in', refresh_token: 'HUSH-sign-in-anew' };
      const session = {
        sessionid: 'HUSH-instagram-session',
        dsUserId: '1',
        csrfToken: 'HUSH-instagram-csrf',
      };
      for (const name of ['twitchAuth', 'twitchBotAuth', 'youtubeAuth', 'kickAuth', 'spotifyAuth'] as const) {
        Object.assign(store[name], { tokens });
      }
      store.updateInstagramAuth({ session: { ...session, obtainedAt: 1 } });
      plant(store.all);
      store.setRelayDestinations([{ id: 'one', platform: 'twitch', key: 'HUSH-stream-key' }]);
    },
  });
  const { stack } = (use.mock.contexts[0] as Express).router;
  // Layers without a route are middleware and drop out. A route may have one path or a list of
  // them. Each parameter is filled with `twitch`, so `/a/:id` is asked as `/a/twitch`, a platform
  // that exists.
  routes = stack.flatMap(({ route }) =>
    [route?.path ?? []].flat().flatMap(path =>
      // An address that answers to every method has one handler for each.
      [...new Set(route!.stack.map(({ method }) => method.toUpperCase()))]
        .filter(method => ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'].includes(method))
        .map(method => ({ method, path: path.replace(/:\w+/g, 'twitch') })),
    ),
  );
});
afterAll(() => app.end());
beforeEach(listen);

/** Unlike `fetch`, it sends what only a browser may set. */
const ask = (method: string, path: string, headers: Record<string, string> = {}, body = '') =>
  new Promise<{ status: number; text: string }>((resolve, reject) => {
    // `agent: false` gives each request a connection of its own instead of a pooled one.
    const options = { port: app.port, host: '127.0.0.1', method, path, headers, agent: false };
    request(options, async answer => {
      let text = '';
      for await (const chunk of answer) text += chunk;
      resolve({ status: answer.statusCode ?? 0, text });
    })
      .on('error', reject)
      .end(body);
  });

test('no route answers a website that is open in the streamer’s browser', async () => {
  // Guards the loops of both tests: with an empty list they would pass without asking anything.
  expect(routes.length).toBeGreaterThan(250);
  const site = { 'Sec-Fetch-Site': 'cross-site' };
  // The ways in which a browser can be led here by a foreign page: an embedded picture, a followed
  // link, a page loaded ahead, a sent form, and a foreign host name that points to this PC.
  const attacks = {
    picture: { ...site, 'Sec-Fetch-Mode': 'no-cors' },
    link: { ...site, 'Sec-Fetch-Mode': 'navigate' },
    ahead: { 'Sec-Fetch-Site': 'none', 'Sec-Fetch-Mode': 'navigate', 'Sec-Purpose': 'prefetch' },
    form: { Origin: 'https://evil.example', 'Content-Type': 'text/plain' },
    rebound: { Host: 'evil.example' },
  };
  const reached: string[] = [];
  for (const { method, path } of routes) {
    for (const [name, headers] of Object.entries(attacks)) {
      // Browsers leave the origin out of a mere GET, and say where it comes from instead.
      if (name === 'form' && method === 'GET') continue;
      // Following a link and loading ahead are both plain GETs, so other methods are left out.
      if (name === 'ahead' && method !== 'GET') continue;
      if (name === 'link' && (method !== 'GET' || FOR_LINKS.test(path))) continue;
      const { status } = await ask(method, path, headers);
      // Webhooks are called from outside, so for them a 400 or 401 counts as a refusal as well.
      const refused = status === 403 || (isWebhook(path) && [400, 401].includes(status));
      // Gathered rather than thrown, so one run names every route that let something through.
      if (!refused) reached.push(`${name}: ${method} ${path} ${status}`);
    }
  }
  expect(reached).toEqual([]);
});

test('no answer, frame or log line holds a secret', async () => {
  // Connected before the first request, so that frames which the requests cause are caught too.
  const page = await connectPage(app.port);
  const found: string[] = [];
  const search = (place: string, text: string) => {
    // One of them is shown by its ends.
    for (const secret of new Set(text.match(/HUSH-\w+-[\w-]+/g))) found.push(`${place}: ${secret}`);
  };
  const json = { 'Content-Type': 'application/json' };
  // GET routes go first, to read the planted values before the writing routes can change or clear
  // them.
  const readingFirst = routes.toSorted((a, b) => Number(b.method === 'GET') - Number(a.method === 'GET'));
  for (const { method, path } of readingFirst) {
    search(`${method} ${path}`, (await ask(method, path, json, '{}')).text);
  }
  search('frames', JSON.stringify(page.frames));
  // Holds what was printed since the start, including during the test above.
  search('log', printed.join('\n'));
  expect(found).toEqual([]);
  page.socket.close();
});
