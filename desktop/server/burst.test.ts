/*
 * Sends 5000 chat lines through one running hub while the parts beside it throw and one page stops
 * reading. The other pages must still get every line in order. The broken parts stay in the hub
 * once `use` has put them there, so a further test in this file would meet them too.
 */
import { connect } from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { line, startHub } from '../../test/hub.ts';

const LINES = 5000;
const BROKEN = () => {
  throw new Error('broken');
};

let running: Awaited<ReturnType<typeof startHub>>;
beforeAll(async () => {
  running = await startHub();
});
afterAll(() => running.stop());

/** A page that shook hands and reads nothing from then on. */
async function openStuckPage(port: number) {
  // A raw socket, because a usual WebSocket client would go on reading by itself.
  const socket = connect(port, '127.0.0.1');
  socket.write(
    `GET /?client= HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
      'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
  );
  // The first bytes are the answer to the handshake; from then on the server counts this page as
  // open.
  await new Promise(resolve => socket.once('data', resolve));
  socket.pause();
  return socket;
}

test('a burst reaches every page in its order, whatever breaks or hangs beside it', async () => {
  const { hub, port, openPage } = running;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  hub.use({
    viewerMetrics: { record: BROKEN, getUser: BROKEN, getDefaultChannel: BROKEN },
    actions: { processMessage: BROKEN },
    goals: { processEvent: BROKEN, setViewerCount: BROKEN },
    moderation: { checkAutoMod: BROKEN, checkAiMod: BROKEN, resolveAiAction: BROKEN, apply: BROKEN },
    music: {
      maybeHandleCommand: BROKEN,
      notePageOpened: BROKEN,
      resetStreamRequestCounts: BROKEN,
      nowPlaying: BROKEN,
    },
  });
  const stuck = await openStuckPage(port);
  const pages = await Promise.all(['', 'obs=true&view=chat', 'view=docks'].map(query => openPage(query)));

  // Nothing is awaited in this loop, so all lines are handed over before a page can read its first
  // one.
  for (let sent = 0; sent < LINES; sent++) hub.onChat(line({ user: `viewer${sent}`, text: `line ${sent}` }));

  const expected = Array.from({ length: LINES }, (_, index) => `line ${index}`);
  for (const page of pages) {
    await page.got('chat', LINES);
    expect(page.of('chat').map(({ message }) => message.text)).toEqual(expected);
  }
  // The two histories have their own lengths: 100 lines in the ring, 200 for a page that opens
  // late.
  expect(hub.chatRing()).toHaveLength(100);
  const late = await openPage('');
  expect(late.config.recentChat).toHaveLength(200);
  stuck.destroy();
});
