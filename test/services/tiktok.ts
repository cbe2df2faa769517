import { gzipSync } from 'node:zlib';
import * as schema from 'tiktok-live-connector';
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

export const viewer = (nickname: string, fields: Fields = {}) =>
  part('User', {
    userId: String(7000 + nickname.length),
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

const FRAME = { payloadEncoding: 'pb', payloadType: 'msg' };

/**
 * TikTok with one streamer, "ann": her room, its socket and the signing service that lets programs in. The live page
 * opens the same socket as TikTok's own does, for whoever is signed in.
 */
export async function startTiktok() {
  const server = await startStandIn();
  const state = {
    live: true,
    /** What the page says of it, where that differs. */
    account: 'ann',
    gifts: [] as Fields[],
    /** Comes along with a join. */
    first: [] as Sent[],
  };
  let lastId = 0;

  function encode(messages: Sent[]) {
    const all = messages.map(({ type, fields, msgId = String(++lastId), bytes }) => {
      const common = part('CommonMessageData', {
        msgId,
        createTime: String(Date.now()),
        ...(fields?.common as Fields),
      });
      const payload =
        bytes ??
        codecOf(type)
          .encode(part(type, { ...fields, common }))
          .finish();
      return part('BaseProtoMessage', { type, payload });
    });
    const answer = part('ProtoMessageFetchResult', {
      messages: all,
      cursor: '1',
      wsUrl: `${server.socketAddress}/webcast/im/tiktok`,
    });
    return codecOf('ProtoMessageFetchResult').encode(answer).finish();
  }

  const room = () => ({ user: { roomId: '77' }, liveRoom: { status: state.live ? 2 : 4 } });

  server.answer('GET /api-live/user/room/', ({ query }) => ({
    body:
      query.get('uniqueId') === state.account
        ? { data: room() }
        : { statusCode: 19881007, message: 'user_not_found' },
  }));
  server.answer('GET /webcast/room_id', () => ({ status: 404, body: { code: 404, message: 'Not Found' } }));
  server.answer('GET /webcast/gift/list/', () => ({ body: { data: { gifts: state.gifts } } }));
  server.answer('GET /webcast/fetch', () => ({
    headers: { 'x-set-tt-cookie': 'ttwid=1', 'x-room-id': '77' },
    body: encode(state.first),
  }));

  return {
    ...server,
    services: {
      tiktokSite: server.address,
      tiktokWebcast: server.address,
      tiktokSigning: server.address,
    },
    state,
    /** To everybody in the room, in one frame. */
    send(...messages: Sent[]) {
      const payload = gzipSync(encode(messages));
      const frame = codecOf('WebcastPushFrame').encode(part('WebcastPushFrame', { ...FRAME, payload }));
      for (const socket of server.sockets) socket.send(frame.finish());
    },
  };
}
export type TiktokStandIn = Awaited<ReturnType<typeof startTiktok>>;

export const chat = (nickname: string, comment: string, fields: Fields = {}): Sent => ({
  type: 'WebcastChatMessage',
  fields: { comment, user: viewer(nickname), ...fields },
});

/** No schema can make anything of it. */
export const UNREADABLE: Sent = { type: 'WebcastChatMessage', bytes: Uint8Array.of(10, 100) };
