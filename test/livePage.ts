import { WebSocket } from 'ws';
import type { HelloConfig } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';

export interface TestPage {
  frames: Frame[];
  config: HelloConfig;
  /** The frames of one type, in their order. */
  of<T extends FrameType>(type: T): Extract<Frame, { type: T }>[];
  /** Ends when so many frames of this type have come. */
  got(type: FrameType, count?: number): Promise<void>;
  socket: WebSocket;
}

/** `uses`: the types of frames that it asks for; without them it gets all. `more` follows in the address. */
export type Client = [query?: string | null, headers?: Record<string, string>, uses?: string, more?: string];

/** Without a query it is an outside tool. */
export async function connectPage(
  port: number,
  ...[query = '', headers = {}, uses, more = '']: Client
): Promise<TestPage> {
  const client =
    query === null ? '' : `?client=${encodeURIComponent(query)}${uses ? `&uses=${uses}` : ''}&${more}`;
  const socket = new WebSocket(`ws://127.0.0.1:${port}/${client}`, { headers });
  const frames: Frame[] = [];
  const waiting = new Set<() => void>();
  socket.on('message', data => {
    frames.push(JSON.parse(String(data)));
    for (const look of waiting) look();
  });
  const of = <T extends FrameType>(type: T) =>
    frames.filter(frame => frame.type === type) as Extract<Frame, { type: T }>[];
  const got = (type: FrameType, count = 1) =>
    new Promise<void>(resolve => {
      const look = () => {
        if (of(type).length < count) return;
        waiting.delete(look);
        resolve();
      };
      waiting.add(look);
      look();
    });
  await new Promise((resolve, reject) => {
    socket.once('open', resolve);
    socket.once('error', reject);
  });
  await got('hello');
  return { frames, config: of('hello')[0]!.config, of, got, socket };
}
