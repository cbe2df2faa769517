import tls from 'node:tls';
import { orElse } from '../lib/guard.ts';

/** Whose word counts for a connection: all that the app ships with, and what this PC adds. */
export function trustedHere(): string[] {
  const own = tls.getCACertificates('default');
  // One that can't be read would have the whole list refused. This sets them for the thread alone.
  const isReadable = (certificate: string) =>
    orElse(false, () => {
      tls.setDefaultCACertificates([certificate]);
      return true;
    });
  return [...new Set([...own, ...tls.getCACertificates('system').filter(isReadable)])];
}
