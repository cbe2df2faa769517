/*
 * Lets one port take both HTTP and HTTPS by looking at the first byte of each connection. TLS is
 * decrypted and piped to the plain server at `to`; anything else gets a redirect to the same port
 * over HTTPS.
 */
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { createServer as createTlsServer } from 'node:tls';
import { CERTIFICATE, KEY } from './certificate.ts';

/**
 * The first byte of a TLS handshake record.
 */
const TLS_HELLO = 22;

/** Hands on what comes by HTTPS, and sends who comes by HTTP there. */
export async function startSecureLine(to: string) {
  const sockets = new Set<Socket>();
  const { hostname, port } = new URL(to);
  // Never listens itself: it gets its connections from `front` below.
  const secure = createTlsServer({ key: KEY, cert: CERTIFICATE }, socket => {
    const inner = connect(Number(port), hostname);
    socket.pipe(inner).pipe(socket);
    socket.on('error', () => inner.destroy());
    inner.on('error', () => socket.destroy());
  });
  secure.on('tlsClientError', () => {});
  const front = createServer(socket => {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    socket.on('error', () => {});
    socket.once('data', first => {
      if (first[0] !== TLS_HELLO) {
        socket.end(
          `HTTP/1.1 301 Moved Permanently\r\nLocation: https://${host}/\r\nContent-Length: 0\r\n\r\n`,
        );
        return;
      }
      // Paused so that nothing is lost during the handover, and the first bytes are put back,
      // because the handshake needs them.
      socket.pause();
      socket.unshift(first);
      secure.emit('connection', socket);
    });
  });
  await new Promise<void>(resolve => front.listen(0, '127.0.0.1', resolve));
  const host = `127.0.0.1:${(front.address() as AddressInfo).port}`;
  return {
    host,
    stop() {
      // Closing a server only stops new connections, so the open ones are ended by hand.
      for (const socket of sockets) socket.destroy();
      front.close();
    },
  };
}
