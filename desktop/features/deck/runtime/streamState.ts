import { isBreakScene } from '#shared/breakScene.ts';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { liveSince } from '#shared/live.ts';
import { readOnAir } from '#shared/onAir.ts';
import type { DeckState } from '../catalog/index.ts';
import type { Handed } from './handed.ts';
import { createSteadyStart } from './reading.ts';

/** So long a platform may go on saying that a stream runs which is over. */
const ECHO_MS = 180_000;

type Relay = Partial<RelayStatus> | null;

/** Whether a stream runs, since when and how well: as Home tells it. */
export function createStreamState({ store, stream, live }: Pick<Handed, 'store' | 'stream' | 'live'>) {
  const steady = createSteadyStart();
  let wasSending = false;
  let endedAt = Number.NEGATIVE_INFINITY;

  /** Where platforms say that the streamer is live, unless they only haven't noticed the end yet. */
  function liveSomewhere(isSending: boolean) {
    if (wasSending && !isSending) endedAt = Date.now();
    wasSending = isSending;
    const isEcho = (startedAt: number) => startedAt < endedAt && Date.now() - endedAt < ECHO_MS;
    return Object.values(live().platforms).some(one => one.live && !isEcho(one.startedAt));
  }

  function kindOf(relay: Relay): NonNullable<NonNullable<DeckState['stream']>['kind']> {
    const obs = stream.getStatus();
    const own = readOnAir({ obs, relay, isLiveSomewhere: false });
    const isLiveSomewhere = liveSomewhere(own.isOnAir);
    const isPublic =
      isLiveSomewhere || (obs.active && obs.sendsTo !== null && obs.sendsTo.kind !== 'sendaro');
    if (relay?.testHold && own.isOnAir && !isPublic) return 'test';
    if (own.isConnecting) return 'connecting';
    if (!own.isOnAir && !isLiveSomewhere) return 'offline';
    if (own.isHeld) return 'paused';
    return obs.connected && isBreakScene(obs.scene) ? 'brb' : 'onair';
  }

  function since(relay: Relay): number | undefined {
    const { active, durationMs, updatedAt } = stream.getStatus();
    const feeds = Object.values(relay?.feeds ?? {}).map(feed => feed.since);
    const sent = active && durationMs > 0 ? steady(updatedAt - durationMs) : feeds.find(Boolean);
    // After a crash, what is sent counts anew, and the stream on its platforms goes on.
    const starts = [sent, liveSince(live())].filter(at => at !== undefined && at > 0) as number[];
    return starts.length > 0 ? Math.min(...starts) : undefined;
  }

  function health(relay: Relay) {
    const { active, reconnecting, droppedPct } = stream.getStatus();
    const sending = (relay?.destinations ?? []).filter(({ enabled }) => enabled);
    const isCut = sending.some(({ state }) => state === 'reconnecting' || state === 'failed');
    const isHeld = Object.values(relay?.feeds ?? {}).some(({ holdingSince }) => holdingSince > 0);
    const warnPct = store.settings.obsControl.dropWarnPct || 5;
    if (reconnecting || isCut || isHeld || (active && droppedPct >= 3 * warnPct)) return 'poor';
    return active && droppedPct >= warnPct ? 'weak' : 'good';
  }

  return (relay: Relay): NonNullable<DeckState['stream']> => {
    const { total, sources } = live().viewers;
    return {
      kind: kindOf(relay),
      since: since(relay),
      health: health(relay),
      isPhone: relay?.ingestSource === 'phone',
      ...(sources.length > 0 && { viewers: total }),
    };
  };
}
