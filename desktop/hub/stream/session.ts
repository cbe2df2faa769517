import { isOnAir } from '#shared/live.ts';
import type { Store } from '../../store/index.ts';
import type { StreamRecord } from './record.ts';
import { isSure } from './signs.ts';

/** So long other platforms wait for Twitch, where it usually starts the session. */
export const WAIT_FOR_TWITCH_MS = 2 * 60_000;

const CHOICES = ['twitch', 'obs', 'platforms'] as const;
type Choice = (typeof CHOICES)[number];
/** What a session begins with. A pre-recorded video always counts, the others only when chosen. */
export type SessionSignal = Choice | 'video';

interface Chosen {
  signal: Choice;
  isAutomatic: boolean;
}

export function chosenSignal(store: Pick<Store, 'settings' | 'twitchAuth'>, hasObs: boolean): Chosen {
  const choice = CHOICES.find(one => one === store.settings.sendaro?.sessionSource);
  if (choice) return { signal: choice, isAutomatic: false };
  const { tokens, user, eventsEnabled } = store.twitchAuth;
  const hasTwitch = tokens?.access_token && user && eventsEnabled;
  return { signal: hasTwitch ? 'twitch' : hasObs ? 'obs' : 'platforms', isAutomatic: true };
}

/**
 * With what the stream's session begins now, and the streamer's actions run. Null while it waits, and once it has begun:
 * each stream has one.
 */
export function sessionSignal(record: StreamRecord, chosen: Chosen, now: number): SessionSignal | null {
  const { stream, phase, senders } = record;
  if (!stream || stream.sessionAt || !isOnAir(phase)) return null;
  const has = Object.keys(stream.platforms).filter(id => stream.platforms[id]!.endedAt === 0);
  const says: Record<SessionSignal, boolean> = {
    twitch: has.includes('twitch'),
    obs: senders.obs !== undefined && isSure(senders.obs),
    platforms: has.length > 0,
    video: senders.video !== undefined && isSure(senders.video),
  };
  if (says.video) return 'video';
  if (says[chosen.signal]) return chosen.signal;
  return chosen.isAutomatic && now >= stream.id + WAIT_FOR_TWITCH_MS ? 'platforms' : null;
}

/** Since when that signal has been there for this stream: the whole of it where none began the session. */
export function signalledAt({ stream, senders }: StreamRecord, signal: SessionSignal | null) {
  const since = {
    twitch: stream?.platforms.twitch?.startedAt,
    obs: senders.obs?.since,
    video: senders.video?.since,
    platforms: 0,
  };
  return Math.max(stream?.startedAt ?? 0, (signal && since[signal]) || 0);
}
