/*
 * Runs a started hub against real sockets: who may connect, which pages count as open, what they
 * are sent, and when one that doesn't read is cut off. The helpers open the clients: openPage
 * takes a query, headers and the topics asked for, with null for an outside tool, and
 * openStuckPage gives a page that doesn't read. Several tests broadcast 'clear' last, since frames
 * to a socket keep their order: once it is in, whatever went before has either come or been left
 * out.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { event, line, hubForTest as start } from '../../test/hub.ts';

// Runs after a failed test too, or its faked setTimeout would stay for the tests behind it.
afterEach(() => void vi.useRealTimers());

const refusal = (port: number, headers: Record<string, string>) =>
  new Promise(resolve => {
    const socket = new WebSocket(`ws://127.0.0.1:${port}/`, { headers });
    // With this listener ws leaves the refused response to the test, which can then read status
    // and reason.
    socket.on('unexpected-response', (_, response) => {
      let text = '';
      response.on('data', data => (text += data));
      response.on('end', () => resolve(`${response.statusCode} ${text}`));
    });
    socket.on('open', () => {
      socket.terminate();
      resolve('let in');
    });
    // Without a listener Node would throw the error. A connection that fails outright leaves the
    // promise open, and the test ends by its timeout.
    socket.on('error', () => {});
  });

it('lets in its own pages and tools without an origin, and no website', async () => {
  const { port } = await start();
  // Where only an origin is given, the host is the address dialled, so the origin alone decides. A
  // host may leave out the port and be in any case; an origin has to match to the letter.
  const cases: [Record<string, string>, string][] = [
    [{ host: `LocalHost:${port}` }, 'let in'],
    [{ host: '127.0.0.1', origin: `http://localhost:${port}` }, 'let in'],
    [{ host: 'evil.example' }, '403 forbidden host'],
    [{ host: `127.0.0.1:${port + 1}` }, '403 forbidden host'],
    [{ origin: 'null' }, '403 forbidden origin'],
    [{ origin: 'https://evil.example' }, '403 forbidden origin'],
    // Another program's page, at the port that browsers leave out.
    [{ origin: 'http://localhost' }, '403 forbidden origin'],
    [{ origin: `HTTP://LOCALHOST:${port}` }, '403 forbidden origin'],
    [{ origin: `http://127.0.0.1:${port}.evil.example` }, '403 forbidden origin'],
  ];
  for (const [headers, answer] of cases) {
    expect(await refusal(port, headers), JSON.stringify(headers)).toBe(answer);
  }
});

/** Ends when the hub has read all that the page sent: it answers a ping in its turn. */
const allRead = (socket: WebSocket) =>
  new Promise(resolve => {
    socket.once('pong', resolve);
    socket.ping();
  });

it('knows which pages are open and which of them answer', async () => {
  const { hub, openPage } = await start();
  const overlay = await openPage('obs=true&view=wheel', { 'user-agent': 'Chrome/127 OBS/31.0' });
  await openPage('view=VROverlay', { 'user-agent': 'Chrome/140 Sendaro/1.2.3' });
  const tool = await openPage(null);
  // The tool isn't listed. "obs=true" outweighs the view, so the first page is a chat and no wheel
  // is open.
  expect(hub.pages.open()).toEqual([
    { search: 'obs=true&view=wheel', kind: 'chat', obs: true, inApp: false },
    { search: 'view=VROverlay', kind: 'vrchat', obs: false, inApp: true },
  ]);
  expect([hub.pages.isOpen('vrchat'), hub.pages.isOpen('wheel')]).toEqual([true, false]);

  // However long the answers take here, they come in time.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // Not awaited yet: the answers are sent below, and the 1500 ms pass only when the test moves the
  // clock.
  const answers = hub.pages.ping(1500);
  await overlay.got('preflightPing');
  const { id } = overlay.of('preflightPing')[0]!;
  // A repeated answer must count once.
  for (const answer of [id, id, 'pf-1']) {
    overlay.socket.send(JSON.stringify({ type: 'preflightPong', id: answer, client: '' }));
  }
  tool.socket.send(JSON.stringify({ type: 'preflightPong', id, client: 'view=wheel' }));
  // Cut-off JSON must not cost the tool its connection: the pong awaited next comes over the same
  // socket.
  tool.socket.send('{"preflightPong"');
  await Promise.all([overlay, tool].map(({ socket }) => allRead(socket)));
  await vi.advanceTimersByTimeAsync(1500);
  expect((await answers).map(({ kind }) => kind)).toEqual(['chat', 'wheel']);
});

it('sends the rest of the first frame when one member fails', async () => {
  const { hub, openPage } = await start();
  const circular: Record<string, unknown> = {};
  circular.self = circular;
  // Two ways to fail: one member throws when asked, the other returns what JSON can't hold. Both
  // arrive as null, and sharedBot as it is.
  hub.join('twitch', {
    hello: {
      twitchAuth: () => {
        throw new Error('no login');
      },
      triggerTypes: () => circular as never,
      sharedBot: () => ({ configured: true, user: null }),
    },
  });
  hub.onChat(line({ text: 'early' }));
  const { config } = await openPage();
  expect(config).toMatchObject({ twitchAuth: null, triggerTypes: null, sharedBot: { configured: true } });
  expect(config.recentChat).toMatchObject([{ text: 'early', _serverMsgId: 1 }]);

  const page = await openPage();
  // This frame can't be turned into text, so it is left out, and 'clear' still arrives.
  hub.broadcast('triggerLog', { line: circular as never, at: 0 });
  hub.broadcast('clear', {});
  await page.got('clear');
  expect(page.frames.map(({ type }) => type)).toEqual(['hello', 'clear']);
});

it('sends a page only what it asks for, and outside tools everything', async () => {
  const { hub, openPage } = await start();
  const alerts = await openPage('view=alertbox', {}, 'events,clear');
  const chat = await openPage('obs=1', {}, 'chat,clear');
  const tool = await openPage(null);
  hub.onChat(line({ text: 'hi' }));
  hub.onEvent(event('follow'));
  hub.broadcast('triggerLog', { line: 'ran', at: 0 });
  hub.broadcast('clear', {});
  await Promise.all([alerts, chat, tool].map(page => page.got('clear')));
  const got = ({ frames }: typeof tool) => frames.map(({ type }) => type).filter(type => type !== 'hello');
  // Events travel as 'chat' frames too: the alert box gets the follow without the line, the chat
  // page gets both.
  expect(got(alerts)).toEqual(['chat', 'clear']);
  expect(got(chat)).toEqual(['chat', 'chat', 'clear']);
  expect(got(tool)).toEqual(['chat', 'chat', 'triggerLog', 'clear']);
});

it('keeps a page that is still reading a very long frame', async () => {
  const { hub, openStuckPage } = await start();
  const page = await openStuckPage();
  hub.broadcast('triggerLog', { line: 'x'.repeat(80 * 1024 * 1024), at: 0 });
  hub.broadcast('clear', {});
  expect(hub.pages.open()).toHaveLength(1);
  page.destroy();
});

it('keeps the newest list alone for a page that falls behind', async () => {
  const { hub, openPage, openStuckPage } = await start();
  const stuck = await openStuckPage();
  const page = await openPage();
  const chatter = { name: 'x'.repeat(8 * 1024 * 1024), lastAt: 0 };
  // Twelve lists of 8 MiB make 96 MiB, as much as the lines that get a page cut off in the last
  // test. Here a newer list replaces the one that waits, so the stuck page stays.
  for (let viewerCount = 1; viewerCount <= 12; viewerCount++) {
    hub.broadcast('kickStats', { stats: { chatters: [chatter], viewerCount } as never });
  }
  // Both are there, and whoever reads has the last one in the end.
  expect(hub.pages.open()).toHaveLength(2);
  await expect
    .poll(() => page.frames.findLast(({ type }) => type === 'kickStats'))
    .toMatchObject({ stats: { viewerCount: 12 } });
  stuck.destroy();
});

it('cuts off a page that stopped reading, and costs the others nothing', async () => {
  const { hub, openPage, openStuckPage } = await start();
  const stuck = await openStuckPage();
  const page = await openPage();
  const line = 'x'.repeat(8 * 1024 * 1024);
  // The system itself takes some of it in.
  for (let sent = 1; sent <= 12; sent++) {
    hub.broadcast('triggerLog', { line, at: 0 });
    // Waiting for the reading page in each round keeps it from falling behind as well, while the
    // frames for the stuck one pile up.
    await page.got('triggerLog', sent);
  }
  expect(hub.pages.open()).toHaveLength(1);
  stuck.destroy();
});
