/**
 * What others than the relay itself know of a stream: its sender, its viewers, and the platforms. On this PC nobody tells
 * the report of them: only tests call it.
 */
import type { ReportEvent } from '#shared/contract/relayReport.ts';
import { isNumber, isText } from '#shared/settings/rules.ts';
import { noteEvent, type Recording } from './recording.ts';

export interface SenderInfo {
  via?: string;
  protocol?: string;
  app?: string;
  device?: string;
  networks?: readonly unknown[];
  feed?: string;
  /** It has just begun to send, unless this is false. */
  came?: boolean;
}

/** Everything else is noted by the report itself. */
const FROM_OUTSIDE = [
  ...['link', 'closed', 'try_refused', 'dash_shown', 'dash_hidden', 'format', 'ended_here'],
  'platform_health',
];
const MOST_NETWORKS = 10;
const MOST_VIEWER_SAMPLES = 1000;
const TROUBLE_MS = 15 * 60_000;

const short = (value: unknown) => String(value ?? '').slice(0, 80);

export function noteSender(recording: Recording, info: SenderInfo, at: number) {
  const { ingest } = recording;
  for (const name of ['via', 'protocol'] as const) ingest[name] ||= short(info[name]);
  // The newest one is at the stream now.
  for (const name of ['app', 'device'] as const) ingest[name] = short(info[name]) || ingest[name];
  for (const network of (info.networks ?? []).map(short).filter(Boolean)) {
    const isNew = !ingest.networks.includes(network) && ingest.networks.length < MOST_NETWORKS;
    if (isNew) ingest.networks.push(network);
  }
  if (info.came === false) return;
  const networks = (info.networks ?? []).map(short).filter(Boolean).join(' + ');
  const detail = [short(info.protocol), networks].filter(Boolean).join(': ');
  noteEvent(recording, { at, type: 'came_in', feed: info.feed || 'main', detail });
}

/** Null for an event that nobody outside may tell of. */
export function outsideEvent({ at: _, ...event }: Omit<ReportEvent, 'at'> & { at?: number }, at: number) {
  if (!FROM_OUTSIDE.includes(event.type as string)) return null;
  const fields = Object.entries(event).flatMap(([name, value]) =>
    value == null || value === '' ? [] : [[name, isText(value) ? value.slice(0, 300) : value]],
  );
  return { ...Object.fromEntries(fields), at } as ReportEvent;
}

export function noteViewers({ viewers, startedAt }: Recording, counts: Record<string, unknown>, at: number) {
  const by = Object.fromEntries(
    Object.entries(counts).flatMap(([id, count]) =>
      isNumber(count) && count >= 0 ? [[id, Math.round(count)]] : [],
    ),
  );
  if (Object.keys(by).length === 0) return;
  const n = Object.values(by).reduce((sum, count) => sum + count, 0);
  viewers.peak = Math.max(viewers.peak, n);
  viewers.samples.push({ t: Math.floor((at - startedAt) / 1000), n, by });
  if (viewers.samples.length > MOST_VIEWER_SAMPLES) {
    viewers.samples = viewers.samples.filter((_, index) => index % 2 === 0);
  }
}

/** What a dashboard should warn of while the stream runs; null when all is well. */
export function troubleOf({ health, conditions }: Recording, at: number) {
  const drops = health.events.filter(event => event.type === 'obs_dropped' && at - event.at <= TROUBLE_MS);
  const newest = new Map(
    health.events
      .filter(({ type }) => type === 'platform_health')
      .map(event => [event.id || event.name, event] as const),
  );
  const platforms = [...newest.values()]
    .filter(({ status }) => status === 'bad')
    .map(({ name = '', detail = '' }) => ({ name, twoStreams: /more than one ingestion/i.test(detail) }));
  const upload = Boolean(conditions.upload);
  if (drops.length === 0 && !upload && platforms.length === 0) return null;
  return { drops: drops.length, lastDropAt: drops.at(-1)?.at ?? 0, upload, platforms };
}
