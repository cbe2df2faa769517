import type { Shell } from '../shell/index.ts';

const replaced = new WeakMap<object, string[]>();

/**
 * Test runs open no browser tabs: links are only noted. Every module opens them through the one shell, so
 * replacing its operation reaches them all. Answers the addresses, in order.
 */
export function keepLinksInside(shell: Pick<Shell, 'openExternal'>, log = console.log): string[] {
  const known = replaced.get(shell);
  if (known) return known;
  const addresses: string[] = [];
  replaced.set(shell, addresses);
  shell.openExternal = async address => {
    addresses.push(String(address));
    log(`[test] not opening the browser: ${String(address).slice(0, 160)}`);
  };
  return addresses;
}
