/*
 * Turns the hub's phase, the status of OBS and the relay's report into the `stream` part of the
 * deck's state. The returned function asks for the live status on each call and keeps nothing
 * between calls.
 */
import { isBreakScene } from '#shared/breakScene.ts';
import type { RelayStatus } from '#shared/contract/relay.ts';
import type { StreamPhase } from '#shared/live.ts';
import { startFailed } from '#shared/startFailed.ts';
import type { DeckState } from '../catalog/index.ts';
import type { Handed } from './handed.ts';

type Stream = NonNullable<DeckState['stream']>;
type Relay = Partial<RelayStatus> | null;

const KINDS: Record<StreamPhase, NonNullable<Stream['kind']>> = {
  off: 'offline',
  ended: 'offline',
  connecting: 'connecting',
  private: 'test',
  live: 'onair',
  held: 'paused',
};

/** Whether a stream runs and since when, as the hub knows it, and how well it goes. */
export function createStreamState({ store, stream, live }: Pick<Handed, 'store' | 'stream' | 'live'>) {
  // The worst sign wins, and relay trouble counts even while OBS is idle. A warning level of 0 or
  // none falls back to 5, so a running stream is weak from 5 percent dropped frames and poor from
  // 15. Destinations that are switched off don't count.
  function health(relay: Relay) {
    const { active, reconnecting, droppedPct } = stream.getStatus();
    const sending = (relay?.destinations ?? []).filter(({ enabled }) => enabled);
    const isCut = sending.some(({ state }) => state === 'reconnecting' || state === 'failed');
    const isHeld = Object.values(relay?.feeds ?? {}).some(({ holdingSince }) => holdingSince > 0);
    const warnPct = store.settings.obsControl.dropWarnPct || 5;
    if (reconnecting || isCut || isHeld || (active && droppedPct >= 3 * warnPct)) return 'poor';
    return active && droppedPct >= warnPct ? 'weak' : 'good';
  }

  // A break scene turns only `onair` into `brb`; a private test or a paused stream keeps its kind.
  // Without viewer sources, `viewers` is left out, not 0.
  return (relay: Relay): Stream => {
    const { viewers, stream: now } = live();
    const obs = stream.getStatus();
    const kind = KINDS[now.phase];
    return {
      kind: kind === 'onair' && obs.connected && isBreakScene(obs.scene) ? 'brb' : kind,
      since: kind === 'offline' ? undefined : now.startedAt || undefined,
      health: health(relay),
      isPhone: relay?.ingestSource === 'phone',
      hasFailed: startFailed(obs),
      ...(viewers.sources.length > 0 && { viewers: viewers.total }),
    };
  };
}
