/*
 * Turns the addresses that the relay reports into the list of connections to choose from, each
 * with its words and its server. The words are fixed and pass through msg here; whoever shows them
 * translates them with t. withoutKey serves for display alone, since OBS needs the address uncut.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { msg } from '../../../../i18n/index.ts';

export type ConnectionType = 'secure' | 'standard' | 'srt';

export interface Connection {
  value: ConnectionType;
  title: string;
  short: string;
  tag: string;
  body: string;
  server: string;
}

/**
 * The order matters: connectionsOf keeps it, and the setup screens take the first entry when
 * nothing else was chosen.
 */
const WORDS: readonly Omit<Connection, 'server'>[] = [
  {
    value: 'secure',
    title: msg('Secure'),
    short: msg('encrypted, recommended'),
    tag: msg('Recommended'),
    body: msg('Your stream key is sent encrypted, so nobody on the same Wi-Fi can read it.'),
  },
  {
    value: 'standard',
    title: msg('Standard'),
    short: msg('plain RTMP, works everywhere'),
    tag: msg("If OBS can't connect on Secure"),
    body: msg("Plain RTMP. Works with every OBS and every network, but isn't encrypted."),
  },
  {
    value: 'srt',
    title: msg('SRT'),
    short: msg('for patchy connections'),
    tag: msg('For unstable connections'),
    body: msg("Copes better with a weak or patchy connection, such as mobile data. It isn't encrypted."),
  },
];

/** The ways on which OBS can reach the relay. */
export function connectionsOf(ingest: FullRelayStatus['ingest'] | undefined): Connection[] {
  const servers = { secure: ingest?.secureServer, standard: ingest?.server, srt: ingest?.srt?.server };
  // A way without a server drops out. With a standard and an SRT server but no secure one, the
  // result is Standard, then SRT; without an ingest it is an empty list. A new type needs its
  // words above and its server here.
  return WORDS.flatMap(words => {
    const server = servers[words.value];
    return server ? { ...words, server } : [];
  });
}

/** For a picture: what follows the question mark carries the stream key, as it is or encoded. */
export const withoutKey = (server: string) => server.replace(/\?.*$/s, '?••••••');
