import { WebSocket } from 'ws';
import { openingMessages, soundIn } from './messages.ts';

interface Visit {
  address: string;
  headers: Record<string, string>;
  ssml: string;
  voice: string;
  timeoutMs: number;
}

interface Heard {
  status: number;
  /** Missing when the service turned the visit away. */
  clip?: Buffer;
  /** The time there. */
  date?: string;
}

/** One visit to the service, for one clip. */
export const speakOnce = ({ address, headers, ssml, voice, timeoutMs }: Visit) =>
  new Promise<Heard>((resolve, reject) => {
    const socket = new WebSocket(address, { headers });
    const sound: Buffer[] = [];
    const nothing = () => new Error(`Microsoft TTS returned no audio (voice "${voice}" may not exist)`);

    const timer = setTimeout(() => end(new Error('Microsoft TTS timed out')), timeoutMs);
    function end(outcome: Heard | Error) {
      clearTimeout(timer);
      if (outcome instanceof Error) reject(outcome);
      else resolve(outcome);
      socket.terminate();
    }

    socket.on('open', () => {
      for (const message of openingMessages(ssml)) socket.send(message);
    });
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary) {
        const piece = soundIn(data);
        if (piece) sound.push(piece);
      } else if (String(data).includes('Path:turn.end')) {
        const clip = Buffer.concat(sound);
        end(clip.length > 0 ? { status: 200, clip } : nothing());
      }
    });
    socket.on('unexpected-response', (_, { statusCode = 0, headers: { date } }) =>
      end({ status: statusCode, date }),
    );
    socket.on('error', end);
    socket.on('close', () =>
      end(sound.length > 0 ? new Error('Microsoft TTS closed before finishing') : nothing()),
    );
  });
