import { own } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';

/** The first one opens the connection, and isn't counted. */
const PINGS = 11;
const UPLOAD_MS = 10_000;
const MOST_BYTES = 16 * 1024 * 1024;
const FIRST_BYTES = 512 * 1024;
const LEAST_BYTES = 256 * 1024;
/** One very fast request says little of the next. */
const LEAST_SECONDS = 0.05;
/** As many random bytes as the browser makes at once. */
const NOISE_BYTES = 65_536;

export interface Ping {
  ms: number;
  /** How far the others were from that, on average. */
  jitter: number;
}

const answeredText = (status: number) => t('The server answered {status}', { status });

/** Of an even number, the upper of the two in the middle. */
export function pingOf(times: readonly number[]): Ping {
  const sorted = times.toSorted((a, b) => a - b);
  const median = sorted[Math.floor(sorted.length / 2)] ?? 0;
  const away = sorted.reduce((sum, time) => sum + Math.abs(time - median), 0);
  return { ms: Math.round(median), jitter: Math.round(away / Math.max(1, sorted.length)) };
}

export async function measurePing(): Promise<Ping> {
  const times: number[] = [];
  for (let index = 0; index < PINGS; index++) {
    const start = performance.now();
    const answer = await fetch(`${APP_BASE}/api/speedtest/ping?n=${index}`, { cache: 'no-store' });
    if (!answer.ok) throw new Error(answeredText(answer.status));
    await answer.json();
    if (index > 0) times.push(performance.now() - start);
  }
  return pingOf(times);
}

/** Noise: a line that packs what it carries would look faster than it is. */
function makeNoise() {
  const bytes = new Uint8Array(MOST_BYTES);
  for (let at = 0; at < bytes.length; at += NOISE_BYTES) {
    crypto.getRandomValues(bytes.subarray(at, at + NOISE_BYTES));
  }
  // The browser passes on a part of a Blob as it is. Bytes it would copy first, slower than a good line.
  return new Blob([bytes]);
}

/** So that the next request takes about a second. */
export const nextSize = (bytes: number, seconds: number) =>
  Math.min(MOST_BYTES, Math.max(LEAST_BYTES, Math.round(bytes / Math.max(LEAST_SECONDS, seconds))));

/** Answers megabits a second. `onProgress` hears how much of the test is over, and the speed until then. */
export async function measureUpload(onProgress: (done: number, mbps: number) => void): Promise<number> {
  const noise = makeNoise();
  const begun = performance.now();
  let size = FIRST_BYTES;
  let isWarmUp = true;
  let sentBytes = 0;
  let sentSeconds = 0;
  const speed = () => (sentSeconds > 0 ? (sentBytes * 8) / sentSeconds / 1_000_000 : 0);

  while (performance.now() - begun < UPLOAD_MS) {
    const start = performance.now();
    const answer = await fetch(`${APP_BASE}/api/speedtest/upload`, {
      method: 'POST',
      headers: { 'content-type': 'application/octet-stream' },
      body: noise.slice(0, size),
    });
    const told: unknown = await answer.json().catch(() => null);
    if (!answer.ok) throw new Error(String(own(told, 'error') || answeredText(answer.status)));
    const seconds = (performance.now() - start) / 1000;
    if (!isWarmUp) {
      sentBytes += size;
      sentSeconds += seconds;
    }
    isWarmUp = false;
    onProgress(Math.min(1, (performance.now() - begun) / UPLOAD_MS), speed());
    size = nextSize(size, seconds);
  }
  return speed();
}

/** The name of the network that the test went over; "" where nobody tells. */
export async function readNetwork(): Promise<string> {
  try {
    const answer = await fetch(`${APP_BASE}/api/speedtest/network`, { cache: 'no-store' });
    const network = own(await answer.json(), 'network');
    return answer.ok && typeof network === 'string' ? network : '';
  } catch {
    return '';
  }
}
