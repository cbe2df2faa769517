import { setImmediate as nextTurn } from 'node:timers/promises';
import type { TikTokLiveConnection } from 'tiktok-live-connector';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { openDecoder, type TikTokMessage } from './decoder.ts';
import { type LibraryOptions, openLibrary } from './library.ts';
import { count, isStreamEnd } from './payload.ts';
import { findRoom, isRoomLive, type Room } from './room.ts';

/** TikTok answers a heartbeat every ten seconds. */
const SILENCE_MS = 60_000;

export interface LiveClientOptions extends Pick<LibraryOptions, 'addresses' | 'username' | 'signApiKey'> {
  /** All that TikTok sells. */
  gifts: () => unknown[];
  t: Translate;
  /** The live is found. Its first messages come before the join is finished. */
  onFound: () => void;
  onMessage: (message: TikTokMessage) => void;
  /** Only after a finished join: until then the join itself fails. */
  onDrop: () => void;
  silenceMs?: number;
}

/** One try to read one LIVE. Throws for a name that no account can have. */
export function createTikTokLiveClient(options: LiveClientOptions) {
  const { username, signApiKey, gifts, onFound, onMessage, onDrop, t, silenceMs = SILENCE_MS } = options;
  if (!/^[\w.]+$/.test(username)) throw new Error(username);

  const leaving = new AbortController();
  const { signal } = leaving;
  let connection: TikTokLiveConnection | null = null;
  /** They wait for the socket: a join that fails would bring them again. */
  let first: TikTokMessage[] = [];
  let silence: NodeJS.Timeout | undefined;
  /** The live that it found, and asked EulerStream to be let into. */
  let room: Room | null = null;
  /** That live goes on, by TikTok's last word. */
  let isShown = false;
  let joined = false;
  let closed = false;
  let hasQuit = false;

  const hangUp = () => connection?.wsClient?.terminate();
  function quit() {
    hasQuit = true;
    clearTimeout(silence);
    hangUp();
  }

  function deliver(messages: TikTokMessage[]) {
    for (const message of [...first.splice(0), ...messages]) {
      if (hasQuit) return;
      const { type, data } = message;
      if (data && type === 'WebcastGiftMessage') {
        data.extendedGiftInfo = gifts().find(gift => count(own(gift, 'id')) === data.giftId);
      }
      onMessage(message);
      if (type !== 'WebcastControlMessage' || !isStreamEnd(data)) continue;
      isShown = false;
      hangUp();
    }
  }

  async function isLive() {
    const live = connection && room ? await isRoomLive(connection, room.id) : undefined;
    // One "not live" ends nobody's stream.
    if (live !== false) isShown = live === true;
    return live;
  }

  async function join() {
    const { decodeAll, decodeFrame } = await openDecoder();
    // The library is as large as its schema. Between the two, all that is live gets a whole turn.
    await nextTurn();
    await nextTurn();
    connection = await openLibrary({
      ...options,
      signal,
      onSigned(answer) {
        first = decodeAll(answer.messages)
          // A live that was interrupted minutes ago goes on.
          .filter(({ type }) => type !== 'WebcastControlMessage')
          .map(message => ({ ...message, past: true }));
      },
      onOpen() {
        if (hasQuit) return hangUp();
        silence = setTimeout(hangUp, silenceMs);
        deliver([]);
      },
      onFrame(frame) {
        silence?.refresh();
        deliver(decodeFrame(frame));
      },
      onClosed() {
        closed = true;
        clearTimeout(silence);
        if (joined && !hasQuit) onDrop();
      },
    });
    const found = await findRoom(connection, t);
    if (!found.id || found.live === false) throw new Error(`@${username} isn't online`);
    room = found;
    isShown = found.live === true;
    if (!signal.aborted) onFound();
    await connection.connect(found.id);
    if (closed) throw new Error('TikTok closed the connection');
    joined = true;
    // TikTok lets everybody into a room whose live is over.
    if ((await isLive()) !== false) return;
    isShown = false;
    throw new Error(`@${username} is not live (TikTok says the live has ended)`);
  }

  /** The texts of errors reach every page and the log: one line, and never the key. */
  function plain(error: unknown): Error {
    const message = error instanceof Error ? error.message : toText(error);
    const [line = ''] = (signApiKey ? message.replaceAll(signApiKey, '…') : message).trim().split('\n');
    return new AggregateError(itemsOf(own(error, 'errors')), cut(line, 300), { cause: error });
  }

  return {
    /** Fails with a text that can be shown; `errors` holds the requests that failed behind it. */
    join: () =>
      join().catch(error => {
        throw plain(error);
      }),
    /** Undefined when nobody can tell. */
    isLive,
    room: () => room,
    isShown: () => isShown,
    async send(text: string) {
      await connection?.sendMessage(text);
    },
    /** Reads no more chat. TikTok can still be asked. */
    quit,
    leave() {
      quit();
      leaving.abort();
    },
  };
}
export type TikTokLiveClient = ReturnType<typeof createTikTokLiveClient>;
