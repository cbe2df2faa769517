import type { RelayStatus } from '#shared/contract/relay.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../connectors/cloudLink/index.ts';
import type { PrivateTest } from '../features/obs/index.ts';
import type { CloudRelay } from '../features/relay/cloudRelay.ts';
import type { Relay } from '../features/relay/index.ts';
import type { Video } from '../features/video/index.ts';

interface Deps {
  cloud: CloudAccount;
  onCloud: () => boolean;
  relay: Relay;
  cloudRelay: CloudRelay;
  check: PrivateTest;
  video: Pick<Video, 'stop'>;
}

const STATUS_AGE_MS = 900;

/** The simulcast that sends the stream, for keys that act on it: on this PC, or in the cloud. */
export function createRelayInUse({ cloud, onCloud, relay, cloudRelay, check, video }: Deps) {
  async function post(path: string, body: object = {}) {
    const answer = await cloud.forward({ method: 'POST', path: `/api/relay/${path}`, body });
    if (answer.status >= 400) throw new Error(toText(own(answer.body, 'error')) || `HTTP ${answer.status}`);
  }
  const here = {
    status: async (): Promise<Partial<RelayStatus> | null> => relay.getStatus(),
    enable: (id: string, enabled: boolean): Promise<unknown> => relay.saveDestination({ id, enabled }),
    endTest: async (): Promise<unknown> => check.stop(true),
    stopVideo: async (): Promise<unknown> => video.stop(),
    end: async (): Promise<unknown> => relay.endHeld(),
  };
  const there: typeof here = {
    /** Nobody's silence ends a stream: until there is news, it stands as it stood. */
    async status() {
      const now = await cloudRelay.status(STATUS_AGE_MS);
      return now ?? (cloud.status().signedIn ? cloudRelay.last() : null);
    },
    enable: (id, enabled) => post('destinations', { id, enabled }),
    endTest: () => post('obs-check/stop', { goLive: true }),
    stopVideo: () => post('video/stop'),
    end: () => post('end'),
  };
  const inUse = () => (onCloud() ? there : here);

  return {
    status: () => inUse().status(),
    enable: (id: string, enabled: boolean) => inUse().enable(id, enabled),
    endTest: () => inUse().endTest(),
    stopVideo: () => inUse().stopVideo(),
    /** On every platform, where what sent the stream is gone or out of reach. */
    end: () => inUse().end(),
  };
}
