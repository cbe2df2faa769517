/*
 * Takes requests over a WebSocket, answers each with the id it came with, and keeps lists of what
 * was to be spoken or silenced. The state steers the answers: it holds the password and the
 * voices, and can make the program hang. The caller gets the lists and the state together with the
 * server, and can close and open the program.
 */
import type { WebSocket } from 'ws';
import { own, toText } from '#shared/settings/rules.ts';
import { startStandIn } from './standIn.ts';

/** Speaker.bot with its WebSocket server on: it speaks by itself, which here means that it notes what it would say. */
export async function startSpeakerBot() {
  const server = await startStandIn();
  const state = {
    /** Empty for none. */
    password: '',
    voices: ['Brian', 'Amy'],
    /** Answers nothing any more. */
    hangs: false,
  };
  const spoken: { message: string; voice?: string }[] = [];
  /** What it was asked to drop or to end. */
  const silenced: string[] = [];
  // Signing in counts for one socket, so a new connection has to do it again. Closed sockets
  // needn't be removed, as the set holds them weakly.
  const signedIn = new WeakSet<WebSocket>();

  function answer(socket: WebSocket, frame: unknown): object {
    const request = own(frame, 'request');
    if (request === 'Authenticate') {
      if (own(frame, 'password') !== state.password) return { status: 'error', error: 'Wrong password' };
      signedIn.add(socket);
      return { status: 'ok' };
    }
    // Stands after Authenticate, as otherwise nobody could ever sign in.
    if (state.password && !signedIn.has(socket)) return { status: 'error', message: 'Authenticate first' };
    if (request === 'GetAliases') return { status: 'ok', aliases: [] };
    // This answer alone has a number for its status and wraps its content in `data`.
    if (request === 'GetVoices')
      return { status: 200, data: { voices: state.voices.map(name => ({ name })) } };
    if (request === 'Clear' || request === 'Stop') {
      silenced.push(request);
      return { status: 'ok' };
    }
    if (request !== 'Speak') return { status: 'error', error: `Unknown request ${request}` };
    const { message, voice } = frame as { message: string; voice?: string };
    // Without a voice the note has no such field at all, rather than an undefined one.
    spoken.push({ message, ...(voice && { voice }) });
    return { status: 'ok', queued: true };
  }

  server.onSocket(socket => {
    socket.send(JSON.stringify({ event: { source: 'speakerbot', type: 'hello' } }));
    socket.on('message', text => {
      const frame = JSON.parse(String(text));
      // While it hangs, `answer` isn't called either, so nothing is noted, though the socket stays
      // open.
      if (!state.hangs)
        socket.send(JSON.stringify({ id: toText(own(frame, 'id')), ...answer(socket, frame) }));
    });
  });

  const port = Number(new URL(server.address).port);
  return {
    ...server,
    services: {},
    hint: `Speaker.bot: host localhost, port ${port}`,
    port,
    state,
    spoken,
    silenced,
    /** The program is closed, until it is opened again. */
    quit() {
      // The trouble is for whoever comes next, and the loop cuts those already connected. After
      // `open` a client has to connect anew and, where a password is set, sign in again.
      server.trouble('/', { status: 503 });
      for (const socket of server.sockets) socket.terminate();
    },
    open: () => server.trouble('/', null),
  };
}
export type SpeakerBotStandIn = Awaited<ReturnType<typeof startSpeakerBot>>;
