import { connect } from 'node:net';
import { protocolOf } from '#shared/relay/presets.ts';

const TIMEOUT_MS = 5000;

/** How long it takes to reach a platform's server, there and back. Null where it can't be told, as for SRT. */
export function probeRoute(server: string, timeoutMs = TIMEOUT_MS): Promise<number | null> {
  const protocol = protocolOf(server);
  const address = protocol.startsWith('rtmp') ? URL.parse(server) : null;
  if (!address?.hostname) return Promise.resolve(null);
  const port = Number(address.port) || (protocol === 'rtmps' ? 443 : 1935);

  return new Promise(resolve => {
    let startedAt = performance.now();
    const socket = connect({ host: address.hostname.replace(/^\[|\]$/g, ''), port, timeout: timeoutMs });
    socket.unref();
    const end = (ms: number | null) => {
      resolve(ms);
      socket.destroy();
    };
    // Looking the name up is not part of the way.
    socket.on('lookup', () => {
      startedAt = performance.now();
    });
    socket.on('connect', () => end(Math.max(1, Math.round(performance.now() - startedAt))));
    socket.on('timeout', () => end(null));
    socket.on('error', () => end(null));
  });
}
