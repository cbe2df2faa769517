import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Members } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import {
  addressFailure,
  buildLocalWsUrl,
  createProgramBackoff,
  describeFailure,
  shouldLogFailure,
} from '../localProgram/index.ts';
import { FAILURES } from './failures.ts';
import { type AskObs, obsOperations } from './operations.ts';
import { createRequests } from './requests.ts';
import { type ObsSocket, openObsSocket } from './socket.ts';
import { verticalCanvas } from './vertical.ts';

const DEFAULT_PORT = 4455;
const PASSWORD_WRONG = 4009;
const SILENCE = { askAfterMs: 10_000, dropAfterMs: 30_000 };

export interface ObsLinkOptions {
  /** As typed by the streamer. */
  host: string;
  port: number | string;
  password: string;
  onStatus(status: ObsLinkStatus): void;
  onEvent(type: string, data: Members): void;
}

interface Deps {
  t: Translate;
  retries?: ReturnType<typeof createProgramBackoff>;
  silence?: { askAfterMs: number; dropAfterMs: number };
}

/** The app's one link to OBS, over obs-websocket 5. It comes back by itself until it is told to stop. */
export function createObsWs({ t, retries = createProgramBackoff(), silence = SILENCE }: Deps) {
  /** Null while the link is off. */
  let wanted: (ObsLinkOptions & { address: URL }) | null = null;
  let socket: ObsSocket | null = null;
  let identified = false;
  let retry: NodeJS.Timeout | undefined;
  let failure: Pick<ObsLinkStatus, 'error' | 'kind'> = { error: null, kind: null };
  let onStatus: ObsLinkOptions['onStatus'] = () => {};

  const requests = createRequests((type, id, data) => socket?.request(type, id, data));

  const fail = (error: string | null, kind: ObsLinkStatus['kind'] = null) => {
    failure = { error, kind };
  };
  const report = (state: ObsLinkStatus['state'], why = failure) =>
    void guard('obs', 'status handler', () => onStatus({ state, ...why }));

  function hangUp() {
    clearTimeout(retry);
    retry = undefined;
    socket?.leave();
    socket = null;
    identified = false;
    requests.dropAll();
  }

  function attempt() {
    if (!wanted) return;
    const { address, password, onEvent } = wanted;
    hangUp();
    report('connecting', { error: null, kind: null });
    socket = openObsSocket({
      address: address.href,
      password,
      silence,
      onPasswordMissing() {
        fail(t(FAILURES.passwordMissing), 'password');
        report('error');
      },
      onIdentified() {
        identified = true;
        retries.reset();
        fail(null);
        report('connected');
      },
      onResponse: requests.answered,
      onEvent: (type, data) => void guard('obs', 'event handler', () => onEvent(type, data)),
      onError(error) {
        const port = address.port || (address.protocol === 'wss:' ? 443 : 80);
        const how = t(FAILURES.howToSwitchOn);
        fail(describeFailure(t, 'OBS', error, { host: address.hostname, port, how }));
        const before = retries.attempt();
        if (shouldLogFailure(before)) console.warn(`[obs] ws error (attempt ${before + 1}):`, error.message);
      },
      onClose: closed,
    });
  }

  function closed(code: number) {
    if (code === PASSWORD_WRONG) {
      fail(t(FAILURES.passwordWrong), 'password');
      console.warn(`[obs] connection closed (code ${code}, wrong password)`);
    } else if (identified) {
      fail(t(FAILURES.lost));
      console.warn(`[obs] connection closed (code ${code}, was connected)`);
    }
    hangUp();
    retry = setTimeout(attempt, retries.next());
    report('disconnected');
  }

  function disconnect() {
    wanted = null;
    hangUp();
    fail(null);
    report('idle');
  }

  function connect(options: ObsLinkOptions) {
    disconnect();
    retries.reset();
    onStatus = options.onStatus;
    try {
      const address = new URL(buildLocalWsUrl(options.host, options.port, DEFAULT_PORT));
      wanted = { ...options, address };
      attempt();
    } catch {
      // Only other settings help.
      wanted = null;
      fail(addressFailure(t, 'OBS', DEFAULT_PORT));
      report('error');
    }
  }

  const request: AskObs = async (type, data = {}, timeoutMs) => {
    if (!identified) throw new Error('OBS not connected');
    return requests.ask(type, data, timeoutMs);
  };
  const operations = obsOperations(request);

  return {
    connect,
    disconnect,
    /** OBS has just been seen opening: the wait that grew meanwhile is dropped. False where that changes nothing. */
    retryNow() {
      if (!wanted || identified) return false;
      retries.reset();
      if (retry) attempt();
      return socket !== null;
    },
    isConnected: () => identified,
    /** A sentence for the streamer; null while connected or off. */
    failureReason: () => failure.error,
    failureKind: () => failure.kind,
    request,
    ...operations,
    ...verticalCanvas(operations.vendorRequest),
  };
}
export type ObsWs = ReturnType<typeof createObsWs>;
