import { promises as dns, type LookupAddress } from 'node:dns';
import { BlockList, isIP } from 'node:net';

const PRIVATE = new BlockList();
for (const block of [
  '0.0.0.0/8',
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.0.0.0/24',
  '192.168.0.0/16',
  '198.18.0.0/15',
  '224.0.0.0/4',
  '240.0.0.0/4',
]) {
  const [base = '', bits] = block.split('/');
  PRIVATE.addSubnet(base, Number(bits), 'ipv4');
}
PRIVATE.addSubnet('fc00::', 7, 'ipv6');
PRIVATE.addSubnet('fe80::', 10, 'ipv6');
PRIVATE.addSubnet('fec0::', 10, 'ipv6');
PRIVATE.addSubnet('ff00::', 8, 'ipv6');

/** Many systems read "127.1" or "0x7f000001" as an address of this PC. */
const ODD_NUMBER = /^(?:0x[0-9a-f]*|\d+)(?:\.(?:0x[0-9a-f]*|\d+))*\.?$/i;
const LOCAL_NAME = /(?:^|\.)(?:localhost|local|internal)\.?$/i;

function groupsOf(address: string): number[] {
  // In its shortest form, whatever was given.
  const [head = '', tail] = new URL(`http://[${address}]`).hostname.slice(1, -1).split('::');
  const read = (part: string) => (part ? part.split(':').map(group => Number.parseInt(group, 16)) : []);
  if (tail === undefined) return read(head);
  const [first, last] = [read(head), read(tail)];
  return [...first, ...Array(8 - first.length - last.length).fill(0), ...last];
}

/** The IPv4 address that an IPv6 one stands for: mapped, translated (NAT64) or in the old compatible form. */
function embeddedV4(address: string): string | null {
  const groups = groupsOf(address);
  const [high = 0, low = 0] = groups.splice(6);
  const prefix = groups.join(':');
  if (!['0:0:0:0:0:65535', '100:65435:0:0:0:0', '0:0:0:0:0:0'].includes(prefix)) return null;
  return [high >> 8, high & 255, low >> 8, low & 255].join('.');
}

const plain = (given: string) => given.replace(/^\[|\]$/g, '').replace(/%.*$/, '');

/** One visitor, for limits on how often they ask: whoever has an IPv6 address has a whole network of them. */
export function ipKey(given: string): string {
  const address = plain(given);
  if (isIP(address) !== 6) return given;
  const network = groupsOf(address).slice(0, 4);
  return embeddedV4(address) ?? `${network.map(group => group.toString(16)).join(':')}::/64`;
}

/** On this PC or its network, or no address at all. */
export function isPrivateAddress(given: string): boolean {
  const address = plain(given);
  const family = isIP(address);
  if (family === 0) return true;
  if (family === 4) return PRIVATE.check(address);
  const inside = embeddedV4(address);
  return inside ? PRIVATE.check(inside) : PRIVATE.check(address, 'ipv6');
}

export type LookUp = (host: string) => Promise<LookupAddress[]>;
const lookUpAll: LookUp = host => dns.lookup(host, { all: true });

const isLocalName = (name: string) => !name || ODD_NUMBER.test(name) || LOCAL_NAME.test(name);

/** On this PC or its network. A host that nobody knows is nowhere. */
export async function isAtHome(host: string, lookUp = lookUpAll): Promise<boolean> {
  const name = host.replace(/^\[|\]$/g, '');
  if (isIP(name)) return isPrivateAddress(name);
  if (isLocalName(name)) return true;
  const found = await lookUp(name).catch(() => []);
  return found.some(({ address }) => isPrivateAddress(address));
}

/**
 * Where a host on the internet is reached; empty for every other one. Connect to these addresses, not to the name: its
 * next answer may be another one.
 */
export async function publicAddresses(host: string, lookUp = lookUpAll): Promise<LookupAddress[]> {
  const name = host.replace(/^\[|\]$/g, '');
  const family = isIP(name);
  if (family) return isPrivateAddress(name) ? [] : [{ address: name, family }];
  if (isLocalName(name)) return [];
  const found = await lookUp(name).catch(() => []);
  return found.some(({ address }) => isPrivateAddress(address)) ? [] : found;
}
