import { isObject, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';
import type { Simulcast } from '../simulcast.ts';
import { sendingToYoutube } from '../youtubeLive/sending.ts';
import { type CloudRelayStatus, wholeCheck, wholeStatus } from './status.ts';

/** So long YouTube may hear of an older state. */
const YOUTUBE_AGE_MS = 25_000;
const STATUS_AGE_MS = 900;
/** A stream goes on while the cloud is out of reach, or the sign-in has run out; but nobody knows for how long. */
const TRUSTED_FOR_MS = 10 * 60_000;

const hasStream = ({ feeds }: CloudRelayStatus) =>
  Object.values(feeds ?? {}).some(({ online, holdingSince }) => online || holdingSince > 0);

/** The relay of the service, while the stream goes out from there: how it stands, as it last said. */
export function createCloudRelay(
  cloud: CloudAccount,
  onStatus: (status: CloudRelayStatus) => void = () => {},
) {
  let last: CloudRelayStatus = {};
  let at = Number.NEGATIVE_INFINITY;
  let asking: Promise<CloudRelayStatus | null> | null = null;
  /** OBS has ended since what it sent there. */
  let isObsDone = false;

  function heard(status: Members) {
    last = wholeStatus(status);
    at = performance.now();
    isObsDone = false;
    onStatus(last);
    return last;
  }
  async function ask() {
    const answer = await cloud.forward({ method: 'GET', path: '/api/relay/status' });
    const status = own(answer.body, 'status');
    return answer.status === 200 && isObject(status) ? heard(status) : null;
  }
  /** Null where nobody answers. */
  async function news(maxAgeMs: number) {
    if (performance.now() - at < maxAgeMs) return last;
    asking ??= ask().finally(() => {
      asking = null;
    });
    return asking;
  }
  async function post(path: string, body: object = {}) {
    const answer = await cloud.forward({ method: 'POST', path: `/api/relay/${path}`, body });
    if (answer.status >= 400) throw new Error(toText(own(answer.body, 'error')) || `HTTP ${answer.status}`);
  }

  const simulcast: Simulcast = {
    /** Nobody's silence ends a stream: until there is news, it stands as it stood. */
    async status(maxAgeMs = STATUS_AGE_MS) {
      const { signedIn } = cloud.status();
      const now = signedIn ? await news(maxAgeMs) : null;
      // The hub's record of the stream may end without it, or begin. What was private stays private.
      const isOld = isObsDone || !hasStream(last) || performance.now() - at > TRUSTED_FOR_MS;
      if (!now && isOld) onStatus({ testHold: last.testHold });
      return signedIn ? (now ?? last) : null;
    },
    settings: () => (last.settings ? { ...last.settings, protection: last.protection === true } : null),
    async readiness() {
      if (!cloud.status().signedIn) return null;
      const now = await news(0);
      if (!now) throw new Error('the cloud relay is out of reach');
      if (!now.enabled || !now.destinations?.length) return null;
      const { body } = await cloud.forward({ method: 'GET', path: '/api/relay/preflight' });
      return wholeCheck(membersOf(own(body, 'preflight'))).items;
    },
    async sendingToYoutube() {
      if (last.youtubeLinked) return 'off';
      const now = await news(YOUTUBE_AGE_MS);
      // YouTube opens no broadcast again that was ended for want of news.
      if (!now) return 'unknown';
      return now.youtubeLinked ? 'off' : sendingToYoutube(now.destinations ?? []);
    },
    enable: (id, enabled) => post('destinations', { id, enabled }),
    endTest: () => post('obs-check/stop', { goLive: true }),
    stopVideo: () => post('video/stop'),
    end: () => post('end'),
  };
  return {
    ...simulcast,
    heard,
    last: () => last,
    noteObsEnd() {
      isObsDone = !['phone', 'video'].includes(last.ingestSource ?? '');
    },
  };
}
export type CloudRelay = ReturnType<typeof createCloudRelay>;
