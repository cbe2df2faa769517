/*
 * Turns what the Facebook reader reports into the app's connection status and passes its messages
 * on. `apply` stores the callbacks, configures the reader and reports its state at once; from then
 * on the reader pushes messages and state changes by itself. Until the first `apply` there are no
 * callbacks, and what the reader pushes goes nowhere.
 */
import type { FacebookReaderStatus, FacebookState } from '#shared/contract/facebook.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ChatMessage, ConnectionState, ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import type { Facebook } from '../connectors/facebook/index.ts';
import type { PlatformAdapter } from '../platforms/adapter.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'connections'>;
  reader: Pick<Facebook, 'configure' | 'getStatus'>;
  t: Translate;
}

/**
 * A state without an entry, such as `off`, counts as idle. The sentences are translated only when
 * a status is built.
 */
const STATUSES: Partial<Record<FacebookState, [state: ConnectionState, error?: string]>> = {
  reading: ['connected'],
  waiting: ['waiting_for_live'],
  looking: ['waiting_for_live'],
  not_found: [
    'waiting_for_live',
    msg("Can't find your Facebook live. Check the Page link under Platforms, Facebook."),
  ],
  signed_out: ['needs_auth', msg('Sign in to Facebook under Platforms, Facebook.')],
  login_wall: ['needs_auth', msg('Facebook wants you to sign in again.')],
  bad_target: ['error', msg("That Page link can't be used.")],
};

/** `detail` tells the Platforms dialog which kind of waiting or error it is. */
function toConnStatus(reader: FacebookReaderStatus, t: Translate): ConnectionStatus {
  const [state, error] = STATUSES[reader.state] ?? ['idle'];
  // The reader's own `targetError` goes before the general sentence and isn't translated here. An
  // empty one falls back to "That Page link can't be used."
  const sentence = (reader.state === 'bad_target' && reader.targetError) || (error && t(error));
  return { platform: 'facebook', state, detail: reader.state, ...(sentence && { error: sentence }) };
}

interface FacebookAdapter extends PlatformAdapter {
  /** The reader runs by itself, and tells these two. */
  onMessage(message: ChatMessage): void;
  onStateChange(state: FacebookReaderStatus, isOver: boolean): void;
}

/**
 * `live` is no part of the key: two statuses that differ only there count as the same.
 */
const keyOf = ({ state, detail, error }: ConnectionStatus) => [state, detail, error].join('|');

export function createFacebookAdapter({ store, reader, t }: Deps): FacebookAdapter {
  let hub: ConnectorCallbacks | null = null;
  let told = '';

  function tell(status: ConnectionStatus) {
    told = keyOf(status);
    hub?.onStatus(status);
  }

  return {
    id: 'facebook',
    account: () => ({ name: store.connections.facebook.target }),
    signedIn: () => reader.getStatus().signedIn,
    apply({ conn, ...callbacks }) {
      hub = callbacks;
      reader.configure({ enabled: Boolean(conn.enabled), target: toText(conn.target) });
      // Told without comparing, so newly given callbacks learn the state even when it hasn't
      // changed.
      tell(toConnStatus(reader.getStatus(), t));
    },
    onMessage(message: ChatMessage) {
      if (message.kind === 'event') hub?.onEvent(message);
      else hub?.onChat(message);
    },
    onStateChange(state: FacebookReaderStatus, isOver: boolean) {
      const status = toConnStatus(state, t);
      if (isOver) status.live = false;
      // The reader may report the same state repeatedly; only a change in the key is passed on.
      if (keyOf(status) !== told) tell(status);
    },
  };
}
