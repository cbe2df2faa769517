import { lowerCase } from './row.ts';

const nameOf = (name: unknown) => lowerCase(name).replace(/^@/, '');

/**
 * The one channel whose rows count, in lower case; empty when all do. Only some platforms name a channel at all, and
 * the streamer may be called otherwise there: what was saved never leaves out an account that is connected.
 */
export function ownChannel(saved: string, connected: readonly (string | undefined)[]) {
  const own = nameOf(saved);
  return connected.every(name => !name || nameOf(name) === own) ? own : '';
}
