import { gunzipSync } from 'node:zlib';
import { type Members, membersOf, own } from '#shared/settings/rules.ts';

export interface TikTokMessage {
  /** TikTok's own name, as "WebcastChatMessage"; "?" for a frame that is none. */
  type: string;
  /** None where the schema doesn't know the type. */
  data?: Members;
  /** It can't be read. */
  error?: Error;
  /** From the last minutes before the connection, which an earlier one may have brought already. */
  past?: boolean;
}

interface RawMessage {
  type: string;
  payload: Uint8Array;
}

/** No room has that much to say at once. A few packed bytes can stand for more than the memory holds. */
const MOST_BYTES = 16 * 1024 * 1024;

const isGzip = (bytes: Uint8Array) => bytes[0] === 0x1f && bytes[1] === 0x8b;

/** The schema is large: whoever needs it first loads it. */
export async function openDecoder() {
  const schema = await import('tiktok-live-connector/dist/types/tiktok-schema.js');
  const { ProtoMessageFetchResult, WebcastPushFrame } = schema;

  function decodeOne({ type, payload }: RawMessage): TikTokMessage {
    const decode = own(own(schema, type), 'decode');
    if (typeof decode !== 'function') return { type };
    try {
      return { type, data: membersOf(decode(payload)) };
    } catch (error) {
      return { type, error: error as Error };
    }
  }

  const decodeAll = (messages: RawMessage[]) => messages.map(decodeOne);

  /** The body of a chat request. */
  function decodeResult(body: Uint8Array): TikTokMessage[] {
    try {
      return decodeAll(ProtoMessageFetchResult.decode(body).messages);
    } catch (error) {
      return [{ type: '?', error: error as Error }];
    }
  }

  return {
    decodeAll,
    decodeResult,
    /** One binary frame of a chat socket. */
    decodeFrame(frame: Uint8Array): TikTokMessage[] {
      try {
        const { payloadEncoding, payload } = WebcastPushFrame.decode(frame);
        if (payloadEncoding !== 'pb') return [];
        return decodeResult(isGzip(payload) ? gunzipSync(payload, { maxOutputLength: MOST_BYTES }) : payload);
      } catch (error) {
        // The library unpacks it once more behind us, without a limit.
        frame.fill(0);
        return [{ type: '?', error: error as Error }];
      }
    },
  };
}
export type Decoder = Awaited<ReturnType<typeof openDecoder>>;
