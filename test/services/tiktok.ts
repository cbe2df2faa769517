import { randomInt } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import * as schema from 'tiktok-live-connector';
import type { WebSocket } from 'ws';
import { startStandIn } from './standIn.ts';

type Fields = Record<string, unknown>;
interface Codec {
  encode(message: Fields): { finish(): Uint8Array };
  decode(bytes: Uint8Array): Fields;
}
const codecOf = (name: string) => (schema as unknown as Record<string, Codec>)[name]!;

/** A part of a message with every field that it needs. */
export const part = (name: string, fields: Fields = {}): Fields => ({
  ...codecOf(name).decode(new Uint8Array()),
  ...fields,
});

/** Each name is an account of its own. */
export const userIdOf = (nickname: string) =>
  String(Number.parseInt(Buffer.from(nickname).toString('hex').slice(-12) || '1', 16));

export const viewer = (nickname: string, fields: Fields = {}) =>
  part('User', {
    userId: userIdOf(nickname),
    uniqueId: nickname.toLowerCase(),
    nickname,
    ...fields,
  });

export interface Sent {
  type: string;
  fields?: Fields;
  /** By default a new one. */
  msgId?: string;
  /** Instead of the fields: what no schema can read. */
  bytes?: Uint8Array;
}

const pushFrame = codecOf('WebcastPushFrame');
const frameOf = (fields: Fields) => pushFrame.encode(part('WebcastPushFrame', fields)).finish();
/** So many of the latest messages come along with a join. */
const LATEST = 20;

/** What TikTok answers to a request for chat, and packs into each frame of the socket. */
export function encode(messages: Sent[], wsUrl = '') {
  const all = messages.map(({ type, fields, msgId = String(randomInt(1e12)), bytes }) => {
    const now = { msgId, createTime: String(Date.now()) };
    const common = part('CommonMessageData', { ...now, ...(fields?.common as Fields) });
    const payload =
      bytes ??
      codecOf(type)
        .encode(part(type, { ...fields, common }))
        .finish();
    return part('BaseProtoMessage', { type, payload });
  });
  const answer = part('ProtoMessageFetchResult', { messages: all, cursor: '1', wsUrl });
  return codecOf('ProtoMessageFetchResult').encode(answer).finish();
}

const html = (body: string) => ({ headers: { 'content-type': 'text/html' }, body });

/** The live page as a signed-in viewer gets it: the latest chat by a request, the rest by a socket. */
const LIVE_PAGE = `<title>ann is live</title><script>
  fetch('/webcast/im/fetch/?app=tiktok').then(answer => answer.arrayBuffer());
  new WebSocket('ws://' + location.host + '/webcast/im/tiktok?by=page');
</script>`;

/**
 * TikTok with one streamer, "ann": her room and its socket, the signing service that lets programs in, and her live
 * page. Whoever opens the sign-in page is signed in.
 */
export async function startTiktok() {
  const server = await startStandIn();
  const state = {
    live: true,
    /** Every live has a new one. */
    roomId: '77',
    title: 'Ann sings',
    gifts: [
      { id: 5655, name: 'Rose', diamond_count: 1, image: { url_list: ['https://gifts.test/rose.png'] } },
    ] as Fields[],
    /** Comes along with a join, and with the page, ahead of what was sent last. */
    first: [] as Sent[],
    /** Which ways carry anything. */
    feeds: { client: true, page: true },
  };
  let latest: Sent[] = [];
  const pages = new Set<WebSocket>();
  const isOpen = (socket: WebSocket) => state.feeds[pages.has(socket) ? 'page' : 'client'];
  server.onSocket((socket, address) => {
    if (address.searchParams.get('by') === 'page') pages.add(socket);
    socket.on('message', (frame: Buffer) => {
      const isHeartbeat = pushFrame.decode(frame).payloadType === 'hb';
      if (isHeartbeat && isOpen(socket)) socket.send(frameOf({ payloadType: 'hb' }));
    });
  });

  const room = () => ({
    user: { roomId: state.roomId },
    liveRoom: { status: state.live ? 2 : 4, title: state.title },
  });

  server.answer('GET /api-live/user/room/', ({ query }) => ({
    body:
      query.get('uniqueId') === 'ann'
        ? { data: room() }
        : { statusCode: 19881007, message: 'user_not_found' },
  }));
  server.answer('GET /webcast/room_id', ({ query }) =>
    query.get('uniqueId') === 'ann'
      ? { body: { code: 200, room_id: state.roomId, is_live: state.live } }
      : { status: 404, body: { code: 404, message: 'Not Found' } },
  );
  server.answer('GET /webcast/gifts', () => ({
    body: { code: 200, message: 'OK', url: `${server.address}/gifts.json` },
  }));
  server.answer('GET /gifts.json', () => ({ body: { data: { gifts: state.gifts } } }));
  const letIn = () => ({
    headers: { 'x-set-tt-cookie': 'ttwid=1', 'x-room-id': state.roomId },
    body: encode([...state.first, ...latest], `${server.socketAddress}/webcast/im/tiktok`),
  });
  server.answer('GET /webcast/rooms/:room/connect', letIn);

  server.answer('GET /webcast/im/fetch/', () => ({
    headers: { 'content-type': 'application/protobuf' },
    body: encode([...state.first, ...latest]),
  }));
  server.answer('GET /@ann/live', ({ headers }) => {
    const known = JSON.stringify({ LiveRoom: { liveRoomUserInfo: room() } });
    const facts = `<script id="SIGI_STATE" type="application/json">${known}</script>`;
    return html(headers.cookie?.includes('sessionid=') ? facts + LIVE_PAGE : facts);
  });
  server.answer('GET /login', () => {
    const { headers, body } = html('<title>Welcome back</title>');
    return { headers: { ...headers, 'set-cookie': 'sessionid=1; Max-Age=9999; Path=/' }, body };
  });

  function sendPacked(bytes: Uint8Array) {
    const frame = frameOf({ payloadEncoding: 'pb', payloadType: 'msg', payload: gzipSync(bytes) });
    for (const socket of server.sockets) if (isOpen(socket)) socket.send(frame);
  }

  return {
    ...server,
    pages,
    services: {
      tiktokSite: server.address,
      tiktokSigning: server.address,
    },
    state,
    letIn,
    /** What comes along with the next join. */
    latestIds: () => latest.map(({ msgId }) => msgId),
    /** To everybody in the room, in one frame. */
    send(...messages: Sent[]) {
      const sent = messages.map(message => ({ msgId: String(randomInt(1e12)), ...message }));
      latest = [...latest, ...sent].slice(-LATEST);
      sendPacked(encode(sent));
    },
    sendPacked,
  };
}
export type TiktokStandIn = Awaited<ReturnType<typeof startTiktok>>;

export const chat = (nickname: string, comment: string, fields: Fields = {}): Sent => ({
  type: 'WebcastChatMessage',
  fields: { comment, user: viewer(nickname), ...fields },
});

/** A row of gifts that has ended, each worth so many coins. */
export function gift(nickname: string, giftName: string, repeatCount: number, diamondCount: number): Sent {
  const giftDetails = part('Gift', { giftType: 1, giftName, diamondCount });
  const fields = { giftId: 5, repeatCount, repeatEnd: 1, user: viewer(nickname), giftDetails };
  return { type: 'WebcastGiftMessage', fields };
}

export const follow = (nickname: string): Sent => {
  const displayText = part('Text', { displayType: 'pm_main_follow_message_viewer_2' });
  return { type: 'WebcastSocialMessage', fields: { common: { displayText }, user: viewer(nickname) } };
};

/** No schema can make anything of it. */
export const UNREADABLE: Sent = { type: 'WebcastChatMessage', bytes: Uint8Array.of(10, 100) };
