/*
 * Connects to OBS with the saved settings and passes on what the connection reports. `apply`
 * compares the settings with those it used last and reconnects on a difference; the connector then
 * calls back with states and events. A state is stored and broadcast before the stream and the hub
 * hear of it, and an event reaches the stream before the hub. A refused password becomes one
 * notice, which is settled once OBS connects or the link is switched off.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';
import type { Tell } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Store } from '../../store/index.ts';
import type { ObsStream } from './stream.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  obs: Pick<ObsWs, 'connect' | 'disconnect'>;
  /** Follows the link. */
  stream: Pick<ObsStream, 'onObsStatus' | 'onObsEvent'>;
  broadcast: Broadcast;
  tell: Tell;
  t: Translate;
}

const REFUSED = 'obs:password';
const OFF: ObsLinkStatus = { state: 'idle', error: null, kind: null, elsewhere: '' };

/** Keeps the link to OBS in step with its settings. */
export function createObsLink({ store, obs, stream, broadcast, tell, t }: Deps) {
  let status: ObsLinkStatus = OFF;
  let applied = '';
  /** Each further try is refused as well. */
  let isRefused = false;
  /** Since the app was started. */
  let wasLinked = false;

  function noteRefusal({ state, kind, error }: ObsLinkStatus) {
    // Whoever has never typed one is still setting it up.
    const isSetUp = wasLinked || Boolean(store.settings.actions.obs.password);
    if (state === 'connected' || state === 'idle') {
      isRefused = false;
      wasLinked ||= state === 'connected';
      tell('noticeSettled', REFUSED);
    } else if (kind === 'password' && isSetUp && !isRefused) {
      // Stays set through the retries, whose "connecting" and "disconnected" states don't clear
      // it, so a wrong password isn't announced with each try.
      isRefused = true;
      tell('notice', {
        ...SIGN_IN_NOTICE,
        title: t("OBS didn't let Sendaro in"),
        body: error ?? '',
        link: { tab: 'triggers' },
        dedupKey: REFUSED,
      });
    }
  }

  function note(next: ObsLinkStatus) {
    status = { ...next, updatedAt: Date.now() };
    broadcast('obsStatus', { status });
    // Guarded, so that a failing stream doesn't keep the refusal and `obsConnected` from being
    // handled.
    guard('obs', 'following the link', () => stream.onObsStatus(status));
    noteRefusal(next);
    if (next.state === 'connected') tell('obsConnected');
  }

  function onEvent(type: string, data: Record<string, unknown>) {
    guard('obs', `event ${type}`, () => stream.onObsEvent(type, data));
    tell('obsChanged', type, data);
    if (type === 'StreamStateChanged' && data.outputState === 'OBS_WEBSOCKET_OUTPUT_STOPPED') {
      tell('obsStreamEnded');
    }
    if (type === 'ExitStarted') tell('obsCloses');
    if (type === 'CurrentProfileChanged') tell('obsProfileChanged');
  }

  return {
    status: () => status,
    /** After every settings save: only changed OBS settings reconnect. */
    apply() {
      const { enabled, host, port, password } = store.settings.actions.obs;
      const wanted = [enabled ? '1' : '0', host, port, password].join('|');
      if (wanted === applied) return;
      applied = wanted;
      obs.disconnect();
      if (enabled) obs.connect({ host, port, password, onStatus: note, onEvent });
      else note(OFF);
    },
    /** The next `apply` connects anew, changed or not. */
    forget() {
      // A joined text has its separators at least, so it never equals this.
      applied = '';
    },
  };
}
export type ObsLink = ReturnType<typeof createObsLink>;
