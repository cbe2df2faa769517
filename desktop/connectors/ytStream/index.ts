import { connect, constants, type IncomingHttpHeaders } from 'node:http2';
import { guard, orElse } from '../../lib/guard.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { type ChatAnswer, encodeRequest, toResponse } from './messages.ts';
import { frame } from './wire.ts';

export type { ChatAnswer } from './messages.ts';

/** How gRPC says what became of a call, and what YouTube means by it here. */
export const CODE = {
  /** YouTube closed it in the normal way. */
  OK: 0,
  /** An old page token, for one. */
  INVALID_ARGUMENT: 3,
  NOT_FOUND: 5,
  PERMISSION_DENIED: 7,
  /** Too fast, or the day's allowance is used up. */
  RESOURCE_EXHAUSTED: 8,
  /** The chat has ended or was turned off. */
  FAILED_PRECONDITION: 9,
  /** Our own word for an answer that can't be read. */
  UNIMPLEMENTED: 12,
  /** Our own word for no answer. */
  UNAVAILABLE: 14,
  UNAUTHENTICATED: 16,
} as const;

const PATH = '/youtube.api.v3.V3DataLiveChatMessageService/StreamList';
const HEAD = 5;

interface Deps {
  addresses: Pick<ServiceAddresses, 'youtubeStream'>;
  pingMs?: number;
}

interface Call {
  token: string;
  liveChatId: string;
  /** Where an earlier call ended. */
  pageToken?: string;
  signal: AbortSignal;
  /** Messages come as they are written from now on. */
  onOpen?(): void;
  onAnswer(answer: ChatAnswer): void;
}

export interface StreamEnd {
  code: number;
  message: string;
  /** YouTube itself said nothing. */
  transport: boolean;
}

const wordsOf = ({ code, message }: NodeJS.ErrnoException) => code ?? message;

function statusOf(headers: IncomingHttpHeaders): StreamEnd | null {
  const code = headers['grpc-status'];
  if (code === undefined) return null;
  const message = String(headers['grpc-message'] ?? '');
  return {
    code: Number(code),
    message: orElse(message, () => decodeURIComponent(message)),
    transport: false,
  };
}

/**
 * One long call down which YouTube pushes a chat's messages as they are written. It costs the units of a single
 * question, however long it stays open. Ends by itself or through the signal, and never throws.
 */
export const createYtStream =
  ({ addresses, pingMs = 60_000 }: Deps) =>
  ({ token, signal, onOpen, onAnswer, ...chat }: Call) =>
    new Promise<StreamEnd>(resolve => {
      let status: StreamEnd | null = null;
      let httpStatus = 0;
      let waiting = Buffer.alloc(0);

      // By itself, Node notices a dead network after ten unanswered pings.
      const session = connect(addresses.youtubeStream, { maxOutstandingPings: 1 });
      const request = session.request({
        ':method': 'POST',
        ':path': PATH,
        'content-type': 'application/grpc',
        te: 'trailers',
        'user-agent': 'sendaro',
        authorization: `Bearer ${token}`,
      });
      const lost = (message: string, code: number = CODE.UNAVAILABLE) =>
        end({ code, message, transport: true });
      const ping = setInterval(() => {
        if (!session.destroyed) session.ping(error => error && lost('connection lost'));
      }, pingMs).unref();

      function end(how: StreamEnd) {
        clearInterval(ping);
        signal.removeEventListener('abort', cancel);
        request.close(constants.NGHTTP2_CANCEL);
        session.destroy();
        resolve(how);
      }
      const cancel = () => end({ code: CODE.OK, message: '', transport: false });

      function read(bytes: Buffer) {
        waiting = Buffer.concat([waiting, bytes]);
        while (!signal.aborted && waiting.length >= HEAD) {
          const length = HEAD + waiting.readUInt32BE(1);
          if (waiting.length < length) return;
          if (waiting[0] === 1) return lost('compressed message', CODE.UNIMPLEMENTED);
          const message = waiting.subarray(HEAD, length);
          waiting = waiting.subarray(length);
          let answer: ChatAnswer;
          try {
            answer = toResponse(message);
          } catch (error) {
            return lost(`unreadable answer: ${(error as Error).message}`, CODE.UNIMPLEMENTED);
          }
          guard('youtube', 'an answer of the chat stream', () => onAnswer(answer));
        }
      }

      session.on('error', error => lost(wordsOf(error)));
      request.on('error', error =>
        end(status ?? { code: CODE.UNAVAILABLE, message: wordsOf(error), transport: true }),
      );
      request.on('response', headers => {
        httpStatus = headers[':status'] ?? 0;
        status = statusOf(headers);
        const isGrpc = headers['content-type']?.startsWith('application/grpc');
        // A refusal has its status in the headers already.
        if (httpStatus === 200 && isGrpc && !status) guard('youtube', 'the chat stream', () => onOpen?.());
      });
      request.on('trailers', headers => {
        status = statusOf(headers) ?? status;
      });
      request.on('data', read);
      request.on('close', () =>
        end(
          status ?? {
            code: CODE.UNAVAILABLE,
            message: httpStatus && httpStatus !== 200 ? `HTTP ${httpStatus}` : 'closed without a gRPC status',
            transport: true,
          },
        ),
      );
      signal.addEventListener('abort', cancel);
      request.end(frame(encodeRequest(chat)));
    }).catch((error: Error) => ({ code: CODE.UNAVAILABLE, message: error.message, transport: true }));
export type YtStream = ReturnType<typeof createYtStream>;
