import { randomBytes } from 'node:crypto';

/** Who this server process is, and by which names its own pages reach it. */
export function createIdentity(port: number) {
  const name = String.raw`(127\.0\.0\.1|localhost)`;
  const ownHost = new RegExp(`^${name}(:${port})?$`);
  // Without a port it is another program's page, which stands at port 80 of this PC.
  const ownOrigin = new RegExp(`^https?://${name}:${port}$`);

  return {
    /** New with every start: pages that remember another one reload themselves past OBS's cache. */
    buildId: `${Date.now()}-${randomBytes(3).toString('hex')}`,
    isOwnHost: (host = '') => ownHost.test(host.toLowerCase()),
    /** Compared as sent: browsers always write an origin in lower case. */
    isOwnOrigin: (origin = '') => ownOrigin.test(origin),
  };
}
export type Identity = ReturnType<typeof createIdentity>;
