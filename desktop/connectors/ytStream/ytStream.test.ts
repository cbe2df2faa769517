/*
 * Runs the chat stream client against local servers that speak just enough HTTP/2 and gRPC, and
 * checks the answers it delivers and the reason it gives for the end. `call` starts a server,
 * opens one stream to it and hands back the pending end with the answers collected so far. Answers
 * are built with the same wire helpers that the client's protocol uses, so field numbers appear
 * here as plain numbers. Each test leaves its clean-up in `stop`, which runs after it.
 */
import { createServer as createHttp2Server, type ServerHttp2Stream } from 'node:http2';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { type ChatAnswer, CODE, createYtStream } from './index.ts';
import { frame, pb } from './wire.ts';

const GRPC = { ':status': 200, 'content-type': 'application/grpc' };
const { str, msg, num, bool, cat } = pb;
let stop: () => unknown;
afterEach(() => stop());

async function listen(server: Server) {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/** Calls a chat stream that answers in this way. */
async function call(answer: (stream: ServerHttp2Stream, request: Buffer, token: string) => void) {
  const server = createHttp2Server();
  server.on('stream', (stream, headers) => {
    stream.on('error', () => {});
    // The answer waits for the request's first piece, so a test can look at the bytes sent before
    // it responds.
    stream.once('data', (request: Buffer) => answer(stream, request, String(headers.authorization)));
  });
  const youtubeStream = await listen(server);
  stop = () => server.close();
  const answers: ChatAnswer[] = [];
  let opened = false;
  const cancel = new AbortController();
  const ended = createYtStream({ addresses: { youtubeStream } })({
    token: 'secret',
    liveChatId: 'abc',
    signal: cancel.signal,
    onOpen: () => {
      opened = true;
    },
    onAnswer(answer) {
      answers.push(answer);
      // Thrown for each answer in every test that uses `call`. The first test still expects all
      // three answers, so a failing listener must not end the stream.
      throw new Error('whoever listens failed');
    },
  });
  return { ended, answers, cancel, opened: () => opened };
}

const author = msg(3, cat(str(10101, 'UC1'), str(103, 'Ann'), bool(7, true)));
const message = (id: string, type: number, ...details: Buffer[]) =>
  msg(1007, cat(str(101, id), msg(2, cat(num(1, type), str(4, '2026-01-01T00:00:00Z'), ...details)), author));

test('messages arrive as they are written, however the network cuts them, and the end has its reason', async () => {
  let asked = '';
  const bytes = Buffer.concat([
    frame(cat(message('a', 1, msg(19, str(1, 'héllo'))), message('a', 2), str(100602, 'next'))),
    frame(cat(message('b', 15, msg(27, cat(num(1, 5_000_000), str(2, 'USD')))), message('c', 99))),
    frame(message('d', 21, msg(34, cat(str(1, 'Star'), num(3, 10), num(8, 2))))),
  ]);
  const { ended, answers, opened } = await call((stream, request, token) => {
    asked = `${token} ${request.toString('hex')}`;
    // Without waitForTrailers, Node never emits 'wantTrailers', and the gRPC status could not
    // follow the messages.
    stream.respond(GRPC, { waitForTrailers: true });
    stream.on('wantTrailers', () =>
      stream.sendTrailers({ 'grpc-status': '8', 'grpc-message': 'no%20quota' }),
    );
    // The cut falls inside the first frame, in the middle of its timestamp, so the client has to
    // join pieces before it can decode.
    stream.write(bytes.subarray(0, 30));
    stream.end(bytes.subarray(30));
  });

  expect(await ended).toEqual({ code: CODE.RESOURCE_EXHAUSTED, message: 'no quota', transport: false });
  expect(opened()).toBe(true);
  // The body in hex: flag 00, length 00000024 (36 bytes), then 0a 03 and "abc" for field 1. The
  // bytes a2 06 make key 802, which is field 100 with type 2, holding "id".
  expect(asked).toMatch(/^Bearer secret 00000000240a03616263a206026964/);
  // The second message has type 2 and names "a" again. It comes out as an item of its own, with
  // the id "del-a", beside the line it removes.
  expect(answers.map(({ items, nextPageToken }) => [nextPageToken, items.map(({ id }) => id)])).toEqual([
    ['next', ['a', 'del-a']],
    ['', ['b', 'c']],
    ['', ['d']],
  ]);
  const [line, removal, paid, strange, gift] = answers.flatMap(({ items }) => items);
  expect(line).toMatchObject({
    snippet: { type: 'textMessageEvent', textMessageDetails: { messageText: 'héllo' } },
    authorDetails: { channelId: 'UC1', displayName: 'Ann', isChatModerator: true, isChatOwner: false },
  });
  expect(removal!.snippet).toMatchObject({ messageDeletedDetails: { deletedMessageId: 'a' } });
  expect(paid!.snippet).toMatchObject({ superChatDetails: { amountMicros: 5_000_000, currency: 'USD' } });
  expect(strange!.snippet.type).toBe('unknown');
  const giftDetails = { giftName: 'Star', jewelsAmount: 10, comboCount: 2 };
  expect(gift!.snippet).toMatchObject({ type: 'giftEvent', giftDetails });
});

// The last column is `transport`: false where a gRPC status came from the server, true where the
// client had to name the end itself. The text "100%" is no valid percent-encoding and has to come
// through as it stands.
test.each<[string, (stream: ServerHttp2Stream) => void, number, string, boolean]>([
  [
    'a refusal in the headers alone',
    stream => stream.respond({ ...GRPC, 'grpc-status': '7', 'grpc-message': '100%' }, { endStream: true }),
    CODE.PERMISSION_DENIED,
    '100%',
    false,
  ],
  [
    'no gRPC at all',
    stream => stream.respond({ ':status': 401 }, { endStream: true }),
    CODE.UNAVAILABLE,
    'HTTP 401',
    true,
  ],
  [
    'a compressed message',
    stream => {
      stream.respond(GRPC);
      // Flag 1 with length 0: the flag alone must end the call, although there is nothing to
      // decompress.
      stream.write(Buffer.from([1, 0, 0, 0, 0]));
    },
    CODE.UNIMPLEMENTED,
    'compressed message',
    true,
  ],
  [
    'bytes that are no message',
    stream => {
      stream.respond(GRPC);
      // 0x0b is 11, so field 1 with wire type 3, which `decode` refuses.
      stream.write(frame(Buffer.from([0x0b])));
    },
    CODE.UNIMPLEMENTED,
    'unreadable answer: unsupported wire type 3',
    true,
  ],
])('%s ends the call', async (_, answer, code, message, transport) => {
  const { ended, answers } = await call(answer);
  expect(await ended).toEqual({ code, message, transport });
  expect(answers).toEqual([]);
});

test('YouTube hears that the call is cancelled', async () => {
  let closed: (code: number) => void;
  const seen = new Promise<number>(resolve => {
    closed = resolve;
  });
  const { ended, cancel } = await call(stream => {
    stream.on('close', () => closed(stream.rstCode ?? 0));
    stream.respond(GRPC);
    // `cancel` is set by the time this runs, because the request reaches the server over the
    // network, after `call` has returned.
    cancel.abort();
  });
  await ended;
  // 8 is CANCEL among HTTP/2's error codes; a stream that merely ended would show 0.
  expect(await seen).toBe(8);
});

test('a network that died is noticed', async () => {
  const sockets = new Set<{ destroy(): void }>();
  // A bare TCP server that accepts and never answers, so pings get no reply. The signal is never
  // aborted either, which leaves the missing replies to end the call.
  const server = createServer(socket => sockets.add(socket.on('error', () => {})));
  const youtubeStream = await listen(server);
  stop = () => {
    // server.close() only stops new connections; those already open have to be destroyed.
    for (const socket of sockets) socket.destroy();
    server.close();
  };
  const open = createYtStream({ addresses: { youtubeStream }, pingMs: 20 });
  const { signal } = new AbortController();
  const end = await open({ token: 't', liveChatId: 'abc', signal, onAnswer() {} });
  expect(end).toEqual({ code: CODE.UNAVAILABLE, message: 'connection lost', transport: true });
});
