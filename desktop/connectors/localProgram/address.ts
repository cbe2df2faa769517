const HOST = String.raw`(\[[0-9a-f:.]+\]|[^\s:/\\?#@[\]%]+)`;
const TYPED = new RegExp(`^${HOST}(?::(\\d+))?$`, 'i');
const IPV6 = /^[0-9a-f]*:[0-9a-f:.]*:[0-9a-f:.]*$/i;
const NAME = /^[\w-]+(\.[\w-]+)*\.?$/;

/**
 * The WebSocket address of a program on the streamer's own network, from what was typed into a host box and a port
 * box. Refuses whatever it would have to repair.
 */
export function buildLocalWsUrl(
  hostBox: string,
  portBox: string | number | null | undefined,
  defaultPort: number,
) {
  const [, scheme = 'ws', rest = ''] = /^(?:(wss?):\/\/)?(.*)$/is.exec(hostBox.trim()) ?? [];
  const place = (rest || '127.0.0.1').replace(/\/$/, '');
  const [, host, typedPort] = TYPED.exec(IPV6.test(place) ? `[${place}]` : place) ?? [];
  if (!host) throw new Error('Invalid local connection address');

  const port = String(typedPort ?? (portBox || portBox === 0 ? portBox : defaultPort)).trim();
  if (!/^\d+$/.test(port) || Number(port) < 1 || Number(port) > 65535) {
    throw new Error('Invalid local connection port');
  }
  const address = new URL(`${scheme.toLowerCase()}://${host}:${Number(port)}/`);
  if (!address.hostname.startsWith('[') && !NAME.test(address.hostname)) {
    throw new Error('Invalid local connection host');
  }
  return address.href;
}
