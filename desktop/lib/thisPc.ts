import os from 'node:os';

const LOOPBACK = /^(?:localhost|127(?:\.\d+){3}|0\.0\.0\.0|\[::1?\])$/i;

/** Whoever asks for it reaches the PC that they ask from. `host`: as an address has it, with the brackets of IPv6. */
export const isLoopback = (host: string) => LOOPBACK.test(host);

/** Routers put a domain of their own behind it. */
const nameIn = (host: string) => host.toLowerCase().split('.')[0];

/** Also under its own name, or where others in the network reach it. */
export function isThisPc(host: string) {
  if (isLoopback(host) || nameIn(host) === nameIn(os.hostname())) return true;
  const address = host.toLowerCase().replace(/^\[|\]$/g, '');
  return Object.values(os.networkInterfaces()).some(list => list?.some(own => own.address === address));
}
