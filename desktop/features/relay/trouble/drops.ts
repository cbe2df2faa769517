import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';

/** Others that drop with the first one show by then. */
const LOOK_AFTER_MS = 2000;
const SAME_OUTAGE_MS = 60_000;

interface Drop {
  id: string;
  at: number;
  text: string;
}
export type Sent = Pick<RelayDestinationStatus, 'state' | 'kbps' | 'behindMs'>;

interface Deps {
  notify(text: string, tone: 'error' | 'info'): void;
  t: Translate;
}

/** Tells of each platform that dropped, and once for all of them where the streamer's own line is away. */
export function createDrops({ notify, t }: Deps) {
  let untold: Drop[] = [];
  /** Those that went with the line. */
  const away = new Set<string>();
  let awayAt = 0;

  function isOwnLine(destinations: readonly Sent[]) {
    if (away.size > 0 && performance.now() - awayAt < SAME_OUTAGE_MS) return true;
    const live = destinations.filter(({ state }) => state === 'live');
    return live.every(({ kbps }) => !kbps) && live.length + untold.length > 1;
  }

  return {
    dropped(id: string, text: string) {
      untold.push({ id, at: performance.now(), text });
    },
    /** Answers whether that is told for all of them. */
    isBack(id: string) {
      if (!away.delete(id)) return false;
      if (away.size === 0) notify(t('Your internet is back, and your platforms are live again.'), 'info');
      return true;
    },
    /** With each look at the stream. */
    look(destinations: readonly Sent[]) {
      if (!untold.some(({ at }) => performance.now() - at >= LOOK_AFTER_MS)) return;
      if (isOwnLine(destinations)) {
        if (away.size === 0) {
          awayAt = performance.now();
          notify(
            t('Your internet connection dropped, so no platform gets your stream. Reconnecting…'),
            'error',
          );
        }
        for (const { id } of untold) away.add(id);
      } else for (const { text } of untold) notify(text, 'error');
      untold = [];
    },
    /** The stream is over. */
    forget() {
      untold = [];
      away.clear();
    },
  };
}
