import type { Made } from './ownBroadcasts.ts';

/** One that this stream went to. */
interface Started {
  /** By this app, which ends it too. */
  created: boolean;
  title: string;
  privacy: string;
  asked: string;
  /** When its stream key was given to it; 0 for one that the streamer made. */
  boundAt: number;
  wasLive: boolean;
}

/** Who may watch a broadcast, and what was done about it. */
interface PrivacyNote {
  title: string;
  asked: string;
  now: string;
  first: string;
  /** Asked for before. Each is tried once. */
  tried: string;
  error: string;
}

const HOUR_MS = 60 * 60_000;
const TRIES_KEPT_MS = 6 * HOUR_MS;

const forStream = () => ({
  /** When the sending began; 0: there is no stream. */
  since: 0,
  started: new Map<string, Started>(),
  privacy: new Map<string, PrivacyNote>(),
  /** By stream key, the broadcast that was made for it: once for each stream. */
  madeFor: new Map<string, { id: string; isBound: boolean }>(),
  /** By stream key: why YouTube would make none of that title, and when it is asked again. */
  refused: new Map<string, { error: string; title: string; count: number; nextAt: number }>(),
  /** What the last finished one was called; undefined until it was looked up. */
  lastOne: undefined as { title: string; description: string } | null | undefined,
});

/** What is known of the stream on YouTube. Some of it outlives the stream, which may come back. */
export const createMemory = (made: Made) => ({
  ...forStream(),
  /** How often a broadcast was found not to be live, and when the next look is due. */
  tries: new Map<string, { count: number; nextAt: number; lastAt: number }>(),
  made,
});
export type Memory = ReturnType<typeof createMemory>;

export function forgetStream(memory: Memory, now: number) {
  Object.assign(memory, forStream());
  for (const [id, { lastAt }] of memory.tries) if (now - lastAt > TRIES_KEPT_MS) memory.tries.delete(id);
}
