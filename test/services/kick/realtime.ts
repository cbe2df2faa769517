import { randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import type { WebSocket } from 'ws';
import { isObject, own, toText } from '#shared/settings/rules.ts';
import type { Chat } from './chat.ts';
import type { State } from './state.ts';

/** Whoever is late with a new token is let stay for so long. */
const GRACE_MS = 25_000;

/** Kick's own chat server, which speaks Centrifugo's protocol: commands and answers, one a line. */
export function createRealtime(state: State, chat: Pick<Chat, 'listen'>) {
  const sockets = new Set<WebSocket>();
  const mood = {
    /** For how many seconds a connection is good until it brings a new token. */
    ttl: 2700,
    /** So many seconds lie between two signs of life. */
    ping: 25,
  };

  function greet(socket: WebSocket) {
    const channels = new Set<string>();
    const about = { client: randomUUID(), version: '6.9.0', expires: true };
    let unanswered = 0;
    let end: NodeJS.Timeout | undefined;
    const say = (...frames: object[]) => socket.send(frames.map(frame => JSON.stringify(frame)).join('\n'));

    /** Until a newer token comes. */
    function admit(token: unknown) {
      if (!state.chat.tokens.has(toText(token))) return null;
      clearTimeout(end);
      const goodForMs = mood.ttl * 1000 + GRACE_MS;
      end = setTimeout(() => socket.close(3005, 'connection expired'), goodForMs).unref();
      return { ...about, ttl: mood.ttl };
    }

    function answer(command: unknown) {
      const id = own(command, 'id');
      const { connect, subscribe, refresh } = Object(command);
      if (!id) {
        unanswered = 0;
      } else if (connect || refresh) {
        const granted = admit(own(connect ?? refresh, 'token'));
        if (!granted) return socket.close(3500, 'invalid token');
        if (refresh) return say({ id, refresh: granted });
        say({ id, connect: { ...granted, ping: mood.ping, pong: true } });
      } else if (subscribe) {
        channels.add(toText(own(subscribe, 'channel')));
        say({ id, subscribe: {} });
      }
    }
    const pings = setInterval(() => {
      if (unanswered++ > 1) socket.close(3012, 'no pong');
      else say({});
    }, mood.ping * 1000).unref();

    sockets.add(socket);
    chat.listen(socket, channels, (channel, event, data) =>
      say({ push: { channel, pub: { data: { event, data: JSON.stringify(data) } } } }),
    );
    socket.on('message', raw => {
      for (const line of String(raw).split('\n')) {
        const command: unknown = JSON.parse(line);
        if (isObject(command)) answer(command);
      }
    });
    socket.on('close', () => {
      sockets.delete(socket);
      clearInterval(pings);
      clearTimeout(end);
    });
  }

  return {
    mood,
    greet,
    sockets,
    /** Only Kick's own pages may come, as far as a server can tell. */
    admits: ({ origin, host }: IncomingHttpHeaders) => origin === `http://${host}`,
  };
}
