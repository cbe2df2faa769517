/*
 * Plays a TikTok live on fake time, takes its chat away, and checks which events are told and what
 * the live says of itself. The tests change `world`, and the mocked library reads it at each
 * request, so the connection learns of a change only when it asks or when `hangUp` cuts it.
 * `openApp` joins that connection to a real stream record and a real connection status. After that
 * `pass` has to move the clock before timers do anything.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createConnection } from '../../desktop/connectors/tiktok/connection.ts';
import { openDecoder } from '../../desktop/connectors/tiktok/decoder.ts';
import type { LibraryOptions } from '../../desktop/connectors/tiktok/library.ts';
import { SigningError } from '../../desktop/connectors/tiktok/signing.ts';
import { createConnectionStatus } from '../../desktop/hub/connectionStatus.ts';
import { createStream } from '../../desktop/hub/stream/index.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
/**
 * Taken before fake timers replace the global one, so that `pass` can still wait for turns of the
 * real event loop.
 */
const turn = setImmediate;

/** What the streamer's phone does, and who can be reached. */
const world = vi.hoisted(() => ({
  room: '77',
  isLive: true,
  /** What EulerStream answers; 0 while it lets everybody in. */
  refusal: 0,
  hasTiktok: true,
  // Each connection that opens puts its own in here. A refused one doesn't, so this stays with the
  // last that got in.
  hangUp: () => {},
}));

vi.mock('../../desktop/connectors/tiktok/library.ts', () => ({
  async openLibrary({ signal, onOpen, onFrame, onClosed }: LibraryOptions) {
    let heartbeat: NodeJS.Timeout | undefined;
    function hangUp() {
      clearInterval(heartbeat);
      onClosed();
    }
    // Rejects where nobody answers, and also once the connection was aborted, so both ways to ask
    // for the room fail alike.
    const isReached = async () => {
      if (!world.hasTiktok || signal.aborted) throw new Error('no answer');
    };
    // Built anew for each answer, so a changed room or an ended live shows at the next request.
    const room = () => ({
      user: { roomId: world.room },
      liveRoom: { status: world.isLive ? 2 : 4, title: '' },
    });
    return {
      uniqueId: 'ann',
      wsClient: { terminate: hangUp },
      webClient: {
        getJsonObjectFromTikTokApi: () => isReached().then(() => ({ data: room() })),
        fetchRoomInfoFromHtml: () => isReached().then(room),
        fetchRoomIdFromEuler: async () => ({ code: world.refusal, message: 'busy' }),
      },
      async connect() {
        const { refusal: status } = world;
        // A refusal comes before `onOpen` and the heartbeat: such a connection has neither opened
        // nor closed.
        if (status) throw new SigningError('busy', { status });
        world.hangUp = hangUp;
        // Empty frames keep coming while the chat is open. `hangUp` clears them before `onClosed`,
        // or they would go on after the end.
        heartbeat = setInterval(() => onFrame(new Uint8Array()), 10_000);
        onOpen();
      },
    };
  },
}));

// Loaded from disk, which takes as long as it takes.
beforeAll(openDecoder);
beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 5, 1, 18) });
  Object.assign(world, { room: '77', isLive: true, refusal: 0, hasTiktok: true });
});
afterEach(() => void vi.useRealTimers());

async function pass(ms: number) {
  // One second at a time, with four real turns after each for work that fake time doesn't drive.
  // Three minutes are 180 such steps.
  for (let passed = 0; passed < ms; passed += SECOND) {
    await vi.advanceTimersByTimeAsync(SECOND);
    for (let turns = 0; turns < 4; turns++) await new Promise(resolve => turn(resolve));
  }
}

const SIGNED_IN = { tokens: { access_token: 'key' }, user: { user_id: '1' }, eventsEnabled: true };

/** Sendaro with TikTok alone, half an hour into a live. `hasTwitch`: signed in there, and not live. */
async function openApp({ signApiKey = '', hasTwitch = false } = {}) {
  const told: string[] = [];
  const live = createStream({
    keeper: { file: () => ({ load: () => null, changed() {} }) } as never,
    store: { settings: { sendaro: {} }, twitchAuth: hasTwitch ? SIGNED_IN : {} } as never,
    tell() {},
    obs: () => ({ connected: false, streaming: false }),
    broadcast() {},
    emit: ({ type }) => void told.push(type),
    wentLive() {},
  });
  const statuses = createConnectionStatus({
    tell() {},
    broadcast() {},
    notices: { unstable() {}, stable() {}, twitch() {}, stop() {} },
    live: () => live,
    onEvent() {},
    adapter: () => null,
    quietly: (_, run) => run(),
  });
  const connection = createConnection({
    addresses: { tiktokSite: '', tiktokSigning: '' },
    gifts: () => [],
    onMessage() {},
    onFresh() {},
    onAttempt() {},
    // An end that the connection reports goes straight to the live as confirmed, past the
    // connection status.
    onStreamEnd: () => live.set('tiktok', { live: false, confirmed: true }),
    onTitle() {},
    t: text => text,
  });
  live.start();
  // Not live while the app connects, so that it sees the live begin.
  world.isLive = false;
  const connecting = connection.connect('ann', { signApiKey, onChat() {}, onStatus: statuses.onStatus });
  await pass(3 * MINUTE);
  // Awaited only after time has passed: anything in it that waits for a fake timer would otherwise
  // hang.
  await connecting;
  world.isLive = true;
  await pass(30 * MINUTE);
  // Sorted, as the order doesn't matter here. `splice` also empties the list, so what a test finds
  // in `told` came later than this.
  expect(told.splice(0).sort()).toEqual(['platform_live', 'stream_session_start']);
  return {
    told,
    live,
    chat: () => statuses.get('tiktok')?.state,
    why: () => statuses.get('tiktok')?.reason,
    stop() {
      connection.disconnect();
      statuses.stop();
      live.stop();
    },
  };
}

function loseChat(refusal: number) {
  // Set before the line is cut, or the next attempt could get in again.
  world.refusal = refusal;
  world.hangUp();
}

test.each([
  [429, 3, false],
  [503, 8, true],
  [429, 11, false],
  [401, 30, false],
])('a live goes on while EulerStream answers %i for %i minutes', async (refusal, minutes, hasTwitch) => {
  const { told, live, chat, stop } = await openApp({ hasTwitch });
  const { startedAt } = live.view();
  loseChat(refusal);
  for (let minute = 0; minute < minutes; minute++) {
    await pass(MINUTE);
    expect([live.view().phase, chat()]).toEqual(['live', 'error']);
  }
  world.refusal = 0;
  await pass(20 * MINUTE);
  // No event and the same `startedAt` together rule out that the live ended and quietly began
  // anew.
  expect([told, chat(), live.view().startedAt]).toEqual([[], 'connected', startedAt]);
  stop();
});

test('a live that ends while its chat is away is over soon, and the next one is another stream', async () => {
  const { told, live, chat, stop } = await openApp();
  loseChat(503);
  await pass(4 * MINUTE);
  world.isLive = false;
  await pass(5 * MINUTE);
  // Within these five minutes only the platform goes offline. The session's end comes in the half
  // hour after.
  expect(told.splice(0)).toEqual(['platform_offline']);
  await pass(30 * MINUTE);
  expect(told.splice(0)).toEqual(['stream_session_end']);

  Object.assign(world, { isLive: true, room: '78' });
  await pass(90 * SECOND);
  // The refusal still stands, so the new live is found without any chat.
  expect([live.view().phase, chat()]).toEqual(['live', 'error']);
  expect(told).toEqual(['stream_session_start', 'platform_live']);
  stop();
});

test('who starts again in another room while chat is away stays live', async () => {
  const { told, live, chat, stop } = await openApp();
  const { startedAt } = live.view();
  loseChat(429);
  await pass(6 * MINUTE);
  // `isLive` stays true throughout: only the room's number changes.
  world.room = '78';
  await pass(10 * MINUTE);
  world.refusal = 0;
  await pass(20 * MINUTE);
  expect([live.view().phase, live.view().startedAt, chat()]).toEqual(['live', startedAt, 'connected']);
  // Only a session's start or end is ruled out here, not word of the platform.
  expect(told.filter(type => type.startsWith('stream_session'))).toEqual([]);
  stop();
});

test('where TikTok does not answer either, the missing chat ends the live after two minutes', async () => {
  const { told, live, stop } = await openApp();
  loseChat(503);
  await pass(5 * MINUTE);
  // Chat has been gone for five minutes by now, and a minute without TikTok on top must not end
  // the live. Nor may it do so in the five minutes after.
  world.hasTiktok = false;
  await pass(MINUTE);
  world.hasTiktok = true;
  await pass(5 * MINUTE);
  expect([live.view().phase, told]).toEqual(['live', []]);

  world.hasTiktok = false;
  await pass(10 * MINUTE);
  expect(told).toEqual(['platform_offline', 'stream_session_end']);
  stop();
});

test('a key that is refused in mid-live costs the chat, and neither the live nor the word of it', async () => {
  const { told, why, stop } = await openApp({ signApiKey: 'euler_old' });
  loseChat(401);
  await pass(20 * MINUTE);
  expect([told, why()]).toEqual([[], 'sign_key']);
  world.isLive = false;
  await pass(10 * MINUTE);
  // `told` was empty before, so this is all that was told since the chat was lost. The reason
  // outlasts the live.
  expect([told, why()]).toEqual([['platform_offline', 'stream_session_end'], 'sign_key']);
  stop();
});
