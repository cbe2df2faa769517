import { own } from '#shared/settings/rules.ts';
import type { Answer, SeenRequest, StandIn } from '../standIn.ts';
import type { SignIns } from './signIns.ts';

interface Connection {
  id: string;
  platform: string;
  name: string;
  login: string;
  accountId: string;
  lost: boolean;
  enabled: boolean;
  features: { app: { ok: boolean } };
}

interface SignIn {
  platform: string;
  state: 'pending' | 'done' | 'failed' | 'cancelled';
  name: string;
  error?: string;
}

const HOUR_MS = 3_600_000;

/** One streamer's account, with the platform connections that their PCs share. */
export function createAccount(server: StandIn, { answer }: SignIns) {
  const state = {
    connections: [] as Connection[],
    signIns: new Map<string, SignIn>(),
    /** Where Ko-fi posts this streamer's tips. Empty before the service could take any. */
    kofiAddress: `${server.address}/kofi/streamer`,
    /** Before the service kept a list of connections. */
    older: false,
    /** Before connections could be switched off. */
    switches: true,
    /** The platform's key for a connection. Another one is made up each time, or one that a stand-in knows is given. */
    keyOf: ({ id }: Connection): object => ({
      token: `key-${id}-${++keys}`,
      expiresAt: Date.now() + HOUR_MS,
    }),
  };
  let keys = 0;

  const none: Answer = { status: 404, body: { error: 'There is nothing here.' } };

  function forConnection(path: string, respond: (found: Connection, request: SeenRequest) => Answer) {
    answer(`POST /connections/:id${path}`, request => {
      const found = state.connections.find(({ id }) => id === request.params.id);
      return found ? respond(found, request) : none;
    });
  }

  answer('GET /connections/app', () => (state.older ? none : { body: { connections: state.connections } }));
  forConnection('/app-key', connection => {
    const { lost, features, name, login, accountId } = connection;
    if (lost || !features.app.ok) return { status: 409, body: { error: `${name} needs reconnecting.` } };
    return { body: { scopes: [], name, login, accountId, ...state.keyOf(connection) } };
  });
  forConnection('/disconnect', connection => {
    state.connections.splice(state.connections.indexOf(connection), 1);
    return {};
  });
  forConnection('', (connection, { body }) => {
    if (!state.switches) return none;
    connection.enabled = own(body, 'enabled') !== false;
    return {};
  });

  answer('GET /kofi/address', () => (state.kofiAddress ? { body: { url: state.kofiAddress } } : none));

  answer('POST /connections/:platform/start', ({ params }) => {
    const id = `sign-in-${state.signIns.size + 1}`;
    state.signIns.set(id, { platform: params.platform!, state: 'pending', name: '' });
    return { body: { id, url: `${server.address}/connect/${id}`, code: 'OWL-42' } };
  });
  answer('GET /platforms/:platform/:id', ({ params }) => {
    const signIn = state.signIns.get(params.id!);
    return signIn ? { body: signIn } : none;
  });
  answer('POST /platforms/:platform/:id/cancel', ({ params }) => {
    const signIn = state.signIns.get(params.id!);
    if (signIn) signIn.state = 'cancelled';
    return {};
  });

  /** The streamer signed in to this channel on the service's website. */
  function connect(platform: string, name: string, more: Partial<Connection> = {}): Connection {
    const login = name.toLowerCase();
    const connection = {
      id: `${platform}-${login}`,
      platform,
      name,
      login,
      accountId: `${login}-id`,
      lost: false,
      enabled: true,
      features: { app: { ok: true } },
      ...more,
    };
    state.connections.push(connection);
    return connection;
  }

  return {
    state,
    connect,
    /** They finish the sign-in that the app started, with a new channel or one that was there. */
    finishSignIn(made: Connection) {
      const [signIn] = [...state.signIns.values()].filter(one => one.state === 'pending').slice(-1);
      if (!signIn) throw new Error('no sign-in was started');
      Object.assign(made, { lost: false });
      Object.assign(signIn, { state: 'done', name: made.name });
    },
  };
}
