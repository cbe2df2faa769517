import { nameWithPlatform, relayPlatformLabel } from '#shared/relay/presets.ts';
import { noteEvent, type PlatformRecord, type Recording, type ReportedDestination } from './recording.ts';

/** Whoever only waited, or was switched off, is no part of the stream. */
const SENDING = ['connecting', 'live', 'reconnecting', 'failed', 'stopped'];

const nameOf = ({ platform, name }: ReportedDestination) =>
  nameWithPlatform(platform, name) || relayPlatformLabel(platform);

const newPlatform = (destination: ReportedDestination): PlatformRecord => ({
  id: destination.id,
  platform: destination.platform,
  name: nameOf(destination),
  feed: destination.feed || 'main',
  liveMs: 0,
  drops: 0,
  reconnects: 0,
  failed: false,
  stoppedByHand: false,
  lastError: '',
  state: 'idle',
  bytes: 0,
  lastBytes: 0,
});

/** The stream that ends takes every platform with it: that is no platform's failure. */
const stateOf = ({ state, error }: ReportedDestination) =>
  state === 'reconnecting' && error?.kind === 'input_ended' ? 'idle' : state;

function noteChange(recording: Recording, one: PlatformRecord, now: ReportedDestination, at: number) {
  const { id, name, state: before } = one;
  const state = stateOf(now);
  const failure = {
    detail: now.error?.message ?? '',
    ...(now.error?.kind && { kind: now.error.kind.slice(0, 30) }),
    ...(now.error?.raw && { raw: now.error.raw.slice(0, 300) }),
  };
  const wasStopped = one.failed || one.stoppedByHand;
  if (before === 'live' && state === 'reconnecting') {
    one.drops++;
    noteEvent(recording, { at, type: 'platform_dropped', id, name, ...failure });
  } else if (before !== 'live' && state === 'live' && (before === 'reconnecting' || wasStopped)) {
    if (before === 'reconnecting' || one.reconnects < one.drops) one.reconnects++;
    noteEvent(recording, {
      at,
      type: 'platform_back',
      id,
      name,
      ...(now.routeMs && { routeMs: now.routeMs }),
    });
  } else if (before !== 'failed' && state === 'failed') {
    noteEvent(recording, { at, type: 'platform_failed', id, name, ...failure });
  }
}

/** The upload can't carry the stream to this one. */
function noteDelay(recording: Recording, one: PlatformRecord, now: ReportedDestination, at: number) {
  const { id, name, behindSince: since = 0 } = one;
  const isBehind = Boolean(now.behindMs);
  if (isBehind === since > 0) return;
  one.behindSince = isBehind ? at : 0;
  if (isBehind) noteEvent(recording, { at, type: 'upload_behind', id, name, detail: name });
  // One that dropped has caught up with nothing.
  else if (now.state === 'live') noteEvent(recording, { at, type: 'upload_ok', id, name, ms: at - since });
}

const CUTS = ['sender', 'hand', 'failed'] as const;
/** It had no picture for a while, and is live again. The worst reason stays. */
export function noteCut(one: PlatformRecord, cut: (typeof CUTS)[number]) {
  if (!one.cut || CUTS.indexOf(cut) > CUTS.indexOf(one.cut)) one.cut = cut;
}

/** `passed`: milliseconds since the last status, which count for the state of then. */
export function followPlatform(
  recording: Recording,
  now: ReportedDestination,
  { at, passed }: { at: number; passed: number },
) {
  let one = recording.platforms.find(({ id }) => id === now.id);
  if (!one) {
    if (!SENDING.includes(now.state)) return;
    one = newPlatform(now);
    recording.platforms.push(one);
  }
  one.name = nameOf(now);
  const state = stateOf(now);
  if (one.behindSince) one.behindMs = (one.behindMs ?? 0) + passed;
  noteDelay(recording, one, now, at);
  noteChange(recording, one, now, at);

  if (now.routeMs) {
    one.routeMs ??= now.routeMs;
    one.routeMsMax = Math.max(one.routeMsMax ?? 0, now.routeMs);
  }
  if (one.state === 'live') one.liveMs += passed;
  // Its canvas was gone for a while, though the stream went on.
  if (one.liveMs > 0 && !SENDING.includes(one.state) && SENDING.includes(state)) noteCut(one, 'sender');
  const isBack = state === 'live' && (one.failed || one.stoppedByHand);
  if (isBack) noteCut(one, one.failed ? 'failed' : 'hand');
  if (isBack || state === 'failed') one.failed = state === 'failed';
  if (isBack || state === 'paused') one.stoppedByHand = state === 'paused';
  if (now.error?.message && state !== 'live' && now.error.kind !== 'input_ended') {
    one.lastError = now.error.message;
  }
  // A first try that was turned away isn't what happened to it.
  if (state === 'live' && one.state !== 'live' && one.drops === 0 && !isBack) one.lastError = '';

  const bytes = now.bytes ?? 0;
  one.bytes += bytes >= one.lastBytes ? bytes - one.lastBytes : bytes;
  one.lastBytes = bytes;
  one.state = state;
}
