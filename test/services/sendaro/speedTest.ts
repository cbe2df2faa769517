import type { StandIn } from '../standIn.ts';
import type { SignIns } from './signIns.ts';

/** Takes whatever is sent, as fast as the line carries it. */
export function createSpeedTest({ trouble }: StandIn, { answer }: SignIns) {
  answer('GET /speedtest/ping', () => ({ body: { ok: true } }));
  answer('POST /speedtest/upload', ({ body }) => ({ body: { ok: true, bytes: (body as Buffer).length } }));
  return {
    /** Holds the streamer's upload at so many megabits a second. */
    holdAt: (mbps: number) => trouble('/api/speedtest/upload', { mbps }),
  };
}
