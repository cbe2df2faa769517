import { isObject, type Members, membersOf, own } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../connectors/cloudLink/index.ts';
import { type CloudRelayStatus, wholeCheck, wholeStatus } from './cloudStatus.ts';
import { type Sending, sendingToYoutube } from './youtubeLive/sending.ts';

/** So long YouTube may hear of an older state. */
const YOUTUBE_AGE_MS = 25_000;

/** The relay of the service, while the stream goes out from there: how it stands, as it last said. */
export function createCloudRelay(
  cloud: CloudAccount,
  onStatus: (status: CloudRelayStatus) => void = () => {},
) {
  let last: CloudRelayStatus = {};
  let at = Number.NEGATIVE_INFINITY;
  let asking: Promise<CloudRelayStatus | null> | null = null;

  function heard(status: Members) {
    last = wholeStatus(status);
    at = performance.now();
    onStatus(last);
    return last;
  }
  async function ask() {
    const answer = await cloud.forward({ method: 'GET', path: '/api/relay/status' });
    const status = own(answer.body, 'status');
    return answer.status === 200 && isObject(status) ? heard(status) : null;
  }
  /** Null where nobody answers. */
  async function status(maxAgeMs: number) {
    if (performance.now() - at < maxAgeMs) return last;
    asking ??= ask().finally(() => {
      asking = null;
    });
    return asking;
  }

  return {
    heard,
    last: () => last,
    status,
    /** What it would have put right; null while nothing is sent through it. */
    async readiness() {
      const now = await status(0);
      if (!now) throw new Error('the cloud relay is out of reach');
      if (!now.enabled || !now.destinations?.length) return null;
      const { body } = await cloud.forward({ method: 'GET', path: '/api/relay/preflight' });
      return wholeCheck(membersOf(own(body, 'preflight'))).items;
    },
    async sendingToYoutube(): Promise<Sending> {
      if (last.youtubeLinked) return 'off';
      const now = await status(YOUTUBE_AGE_MS);
      // YouTube opens no broadcast again that was ended for want of news.
      if (!now) return 'unknown';
      return now.youtubeLinked ? 'off' : sendingToYoutube(now.destinations ?? []);
    },
  };
}
export type CloudRelay = ReturnType<typeof createCloudRelay>;
