/*
 * Joins the shared state, the event socket, the Helix routes and the IRC chat on one server, and
 * adds the sign-in and relay routes. Tokens tie them together: authorize stores one in
 * state.tokens, where validate, the relay and Helix look it up until revoke deletes it.
 */
import { own, toText } from '#shared/settings/rules.ts';
import { type Answer, startStandIn } from './standIn.ts';
import { createEventSub } from './twitch/eventSub.ts';
import { answerHelix } from './twitch/helix.ts';
import { createIrc } from './twitch/irc.ts';
import { createState } from './twitch/state.ts';

/**
 * Twitch with one channel, its sign-in, chat and events, and the relay that lends out the shared bot. The streamer's
 * key is "key", made for the client "client".
 */
export async function startTwitch() {
  const server = await startStandIn();
  const state = createState();
  const events = createEventSub(server);
  const helix = answerHelix(server, state, events);
  const irc = createIrc(state);
  server.onSocket((socket, address) =>
    address.pathname.startsWith('/irc') ? irc.greet(socket) : events.greet(socket, address),
  );

  /** The streamer agrees at once. */
  server.answer('GET /oauth2/authorize', ({ query }) => {
    const clientId = query.get('client_id') ?? '';
    const scope = query.get('scope') ?? '';
    // The number is the count of tokens held: with one in the map, the new one is key-1.
    const token = `key-${state.tokens.size}`;
    state.tokens.set(token, { user: state.me, clientId, scopes: scope.split(' ') });
    const answer = { access_token: token, scope, state: query.get('state') ?? '', token_type: 'bearer' };
    // The token goes after the #, which a browser does not send on to the redirect page's server.
    // The app's own state value comes back unchanged, so that it can match the answer to its
    // request.
    const location = `${query.get('redirect_uri')}#${new URLSearchParams(answer)}`;
    return { status: 302, headers: { location } };
  });
  server.answer('GET /oauth2/validate', ({ headers }): Answer => {
    const token = state.tokens.get(String(headers.authorization).replace('OAuth ', ''));
    if (!token) return { status: 401, body: { status: 401, message: 'invalid access token' } };
    const { user, clientId, scopes } = token;
    return {
      body: { client_id: clientId, login: user.login, user_id: user.id, scopes, expires_in: 5_000_000 },
    };
  });
  server.answer('POST /oauth2/revoke', ({ body }) => {
    state.tokens.delete(new URLSearchParams(String(body)).get('token') ?? '');
    return {};
  });

  server.answer('POST /bot/irc-token', ({ body }) =>
    state.tokens.has(toText(own(body, 'userToken')))
      ? { body: state.bot }
      : { status: 401, body: { error: 'bad user token' } },
  );
  /** The shared bot says it, once the streamer has made it a moderator. */
  server.answer('POST /chat/send', ({ body }): Answer => {
    if (!state.tokens.has(toText(own(body, 'userToken'))))
      return { status: 401, body: { error: 'bad user token' } };
    const bot = state.userOf(state.bot.login);
    // The set holds user objects, so userOf has to give the very object that was added.
    if (!state.moderators.has(bot)) return { status: 403, body: { error: 'the bot is no moderator' } };
    // The line goes out as a chat event, and the badge replaces the empty list that helix.chat
    // would send.
    helix.chat({
      user: bot.login,
      text: toText(own(body, 'text')),
      fields: { badges: [{ set_id: 'moderator', id: '1' }] },
    });
    return { body: { ok: true } };
  });
  server.answer('GET /v1/bots/all', () => ({ body: { bots: state.bots } }));

  return {
    ...server,
    /** What the app is to be told of it. */
    services: {
      twitchSignIn: `${server.address}/oauth2`,
      twitchHelix: `${server.address}/helix`,
      twitchEventSub: `${server.socketAddress}/ws`,
      twitchIrc: `${server.socketAddress}/irc`,
      twitchBots: server.address,
      relay: server.address,
    },
    state,
    events,
    irc,
    ...helix,
    // Stands after the spread of server and so replaces its stop: the timers of the event sessions
    // are cleared before the server goes down.
    async stop() {
      events.stop();
      await server.stop();
    },
  };
}
export type Twitch = Awaited<ReturnType<typeof startTwitch>>;
