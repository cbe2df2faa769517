import { randomBytes } from 'node:crypto';
import { askOutside } from '../../../../../lib/outside.ts';
import type { EdgeAccess } from './access.ts';
import { newestVersion } from './releases.ts';

const CHECK_MS = 60 * 60_000;

/**
 * How a request shows who asks. The service turns one away when the PC's clock is off, or when it takes the browser for
 * too old. Both are put right here, and what was learned serves every later request.
 */
export function createIdentity({ clientToken, requestToken }: EdgeAccess, releases: string) {
  let version = '143.0.3650.75';
  let checkedAt = 0;
  /** How far the service's clock is ahead of this one. */
  let clockOffsetMs = 0;

  const major = () => version.split('.')[0]!;

  function learnClock(date: string | null | undefined) {
    const there = Date.parse(date ?? '');
    if (Number.isNaN(there)) return false;
    clockOffsetMs = there - Date.now();
    return true;
  }

  /** True when Edge is at another version by now. */
  async function learnVersion() {
    if (Date.now() - checkedAt < CHECK_MS) return false;
    checkedAt = Date.now();
    const answer = await askOutside(`${releases}/api/products`).catch(() => null);
    const newest = answer?.ok ? newestVersion(answer.body) : '';
    if (!newest || newest === version) return false;
    console.log(`[tts/edge] Edge version ${version} -> ${newest}`);
    version = newest;
    return true;
  }

  return {
    address(base: string, tokenName: string, more: Record<string, string> = {}) {
      const query = new URLSearchParams({
        [tokenName]: clientToken,
        'Sec-MS-GEC': requestToken(new Date(Date.now() + clockOffsetMs), clientToken),
        'Sec-MS-GEC-Version': `1-${version}`,
        ...more,
      });
      return `${base}?${query}`;
    },
    headers() {
      const browser = `${major()}.0.0.0`;
      return {
        'User-Agent': `Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${browser} Safari/537.36 Edg/${browser}`,
        'Accept-Encoding': 'gzip, deflate, br, zstd',
        'Accept-Language': 'en-US,en;q=0.9',
        Pragma: 'no-cache',
        'Cache-Control': 'no-cache',
        Cookie: `muid=${randomBytes(16).toString('hex').toUpperCase()};`,
      };
    },
    brands: () => `" Not;A Brand";v="99", "Microsoft Edge";v="${major()}", "Chromium";v="${major()}"`,

    /** Asks again after each thing that was put right. */
    async insist<T extends { status: number }>(
      ask: () => Promise<T>,
      dateOf: (refusal: T) => string | null | undefined,
    ) {
      let answer = await ask();
      if (answer.status === 403 && learnClock(dateOf(answer))) answer = await ask();
      if (answer.status === 403 && (await learnVersion())) answer = await ask();
      return answer;
    },
  };
}
