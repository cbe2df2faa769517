/*
 * Forwards each TCP connection from a free local port to the port in `state.to`, and can break all
 * of them at once and refuse new ones until it is mended.
 */
import { createServer, Socket } from 'node:net';
import { freePort } from '../ports.ts';

/** The way from a streaming program to the app, which may break. What it leads to may be opened anew elsewhere. */
export async function startLine(to: number) {
  const state = { to, isCut: false };
  const seen = { connections: 0 };
  const sockets = new Set<Socket>();
  const server = createServer(from => {
    const onward = new Socket();
    // Both ends are tracked, so a break reaches either side. `pipe` passes no errors on, so each
    // end destroys the other when it fails.
    for (const [socket, other] of [
      [from, onward],
      [onward, from],
    ] as const) {
      sockets.add(socket);
      socket.on('error', () => other.destroy());
      socket.on('close', () => sockets.delete(socket));
    }
    if (state.isCut) return void from.destroy();
    seen.connections++;
    onward.connect(state.to, '127.0.0.1');
    from.pipe(onward).pipe(from);
  });
  const port = await freePort();
  await new Promise<void>(resolve => void server.listen(port, '127.0.0.1', resolve));
  const breakAll = () => {
    for (const socket of sockets) socket.resetAndDestroy();
  };
  return {
    state,
    seen,
    port,
    cut() {
      state.isCut = true;
      breakAll();
    },
    mend() {
      state.isCut = false;
    },
    async stop() {
      // `close` calls back only when no connection is left, so they are broken first.
      breakAll();
      await new Promise(resolve => server.close(resolve));
    },
  };
}
