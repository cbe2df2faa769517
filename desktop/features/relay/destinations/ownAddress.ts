import { msg } from '#shared/msg.ts';
import { isLoopback } from '../../../lib/thisPc.ts';

/** A stream that came back in would take the place of the one that it was made from. */
export const OWN_ADDRESS = msg(
  "That's Sendaro's own address on this PC, so your stream would only come back to it. Enter the platform's server instead.",
);

/** Whether a platform's server is where this PC's relay takes the stream in. */
export function isOwnAddress(server: string, port: number) {
  const address = URL.parse(server.trim().replace(/^\w+:/, 'http:'));
  return address !== null && isLoopback(address.hostname) && Number(address.port) === port;
}
