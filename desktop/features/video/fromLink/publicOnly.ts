import { type LookupAddress, lookup } from 'node:dns';
import { isIP, type LookupFunction } from 'node:net';
import { isPrivateAddress } from '../../../lib/netAddress.ts';

const isDocumentation = (address: string) => /^2001:0?db8:/i.test(address);
const isClosed = ({ address }: Pick<LookupAddress, 'address'>) =>
  isPrivateAddress(address) || isDocumentation(address);

/** The address leads into this PC or its network. */
export class PrivateAddress extends Error {}

/** Connections are never made by name for these: nobody would look them up. */
export function checkPlainAddress({ hostname }: URL) {
  const address = hostname.replace(/^\[|\]$/g, '');
  if (isIP(address) && isClosed({ address })) throw new PrivateAddress();
}

/** Asked for each connection, so that a name can't lead elsewhere the second time. */
export const publicLookup: LookupFunction = (host, options, callback) => {
  lookup(host, { ...options, all: true }, (error, found) => {
    const open = error ? [] : found.filter(one => !isClosed(one));
    const [first] = open;
    if (!first) return callback(error ?? new PrivateAddress(), []);
    if (options.all) callback(null, open);
    else callback(null, first.address, first.family);
  });
};
