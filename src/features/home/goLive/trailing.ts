import type { ObsTarget } from '#shared/contract/obs.ts';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import type { Named, ObsView } from './moment/index.ts';

const TRAILS_MS = 5 * 60_000;
const SIMULCAST: ObsTarget = { kind: 'sendaro', name: '' };

interface Sender {
  obs: ObsView | null;
  relay: FullRelayStatus | null;
  /** OBS's last picture. */
  sent: Readonly<{ at: number; to: ObsTarget | null; isCut: boolean }>;
}

/** Platforms that still call a stream live, as they do for some minutes, although nobody sends them anything more. */
export function trailingPlatforms<Platform extends Named>(
  onAir: readonly Platform[],
  { obs, relay, sent }: Sender,
): readonly Platform[] {
  // The relay tells of the end also where a phone has streamed, or where this window was opened since.
  const reported = relay?.lastReport?.endedAt ?? 0;
  const isReported = reported > sent.at && !obs?.active;
  const { at, to } = isReported ? { at: reported, to: SIMULCAST } : sent;
  // A link that is lost in the middle isn't the end of what OBS sends.
  const isDone =
    isReported || (obs && !obs.active && (obs.connected || obs.running === false || !sent.isCut));
  if (!isDone || !to || Date.now() - at > TRAILS_MS) return [];
  const simulcast = relay?.destinations.filter(({ enabled }) => enabled) ?? [];
  return onAir.filter(({ key, label }) =>
    to.kind === 'sendaro' ? simulcast.some(({ platform }) => platform === key) : to.name === label,
  );
}
