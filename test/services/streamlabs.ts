import { startStandIn } from './standIn.ts';

export const STREAMLABS_TOKEN = 'SECRET-streamlabs';

/** Streamlabs' live socket. A token that it doesn't know gets a greeting and a closed door. */
export async function startStreamlabs() {
  const server = await startStandIn();
  const state = {
    token: STREAMLABS_TOKEN,
    handshake: { pingInterval: 25_000, pingTimeout: 60_000 },
    /** Lets in whoever comes, and sends wrong tokens away after that. */
    isPolite: false,
    /** Sends everybody away, as while it restarts. */
    isAway: false,
    sentAway: 0,
    /** Answers pings. */
    alive: true,
  };
  let tips = 0;

  server.onSocket((socket, { pathname, searchParams }) => {
    const query = Object.fromEntries(searchParams);
    if (pathname !== '/socket.io/' || query.EIO !== '3' || query.transport !== 'websocket') {
      return socket.close();
    }
    socket.on('message', data => {
      if (String(data) === '2' && state.alive) socket.send('3');
    });
    socket.send(`0${JSON.stringify({ sid: 'a', ...state.handshake })}`);
    if (state.isAway) {
      state.sentAway++;
      socket.send('44"server error"');
    } else if (query.token === state.token) socket.send('40');
    else if (state.isPolite) for (const text of ['40', '41']) socket.send(text);
    else socket.close();
  });

  const event = (fields: object) => server.send(`42${JSON.stringify(['event', fields])}`);
  return {
    ...server,
    services: { streamlabs: server.socketAddress },
    state,
    event,
    /** With the id of an earlier one, it is that tip once more. */
    tip(
      name: string,
      amount: unknown,
      { id = `tip-${++tips}`, currency = 'USD', message = '', isTest = false } = {},
    ) {
      event({
        type: 'donation',
        for: 'streamlabs',
        event_id: `event-${id}`,
        message: [{ _id: id, name, amount, currency, message, ...(isTest && { isTest }) }],
      });
      return id;
    },
  };
}
export type StreamlabsStandIn = Awaited<ReturnType<typeof startStreamlabs>>;
