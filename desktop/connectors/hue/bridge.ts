import { request } from 'node:https';
import type { PeerCertificate } from 'node:tls';
import { own, toText } from '#shared/settings/rules.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type AskOutside, askOutside, bytesOf } from '../../lib/outside.ts';
import { MAKERS_ROOTS } from './makersRoots.ts';

const IDENTIFY_MS = 4000;
const ANOTHER = 'another bridge';
/** Whoever answers there has no certificate of the maker's, or that of another bridge. */
const NOT_THIS_ONE = /^(?:another bridge|EPROTO|.*(?:CERT|SIGNATURE|ERR_SSL|ERR_TLS).*)$/;

/** Bridges are signed by their maker, for their id in place of an address. */
const withCertificate =
  (roots: readonly string[], accepts: (name: string) => boolean) =>
  (address: string, { method, headers, body, signal }: RequestInit) =>
    new Promise<Response>((resolve, reject) => {
      const checkServerIdentity = (_: string, { subject }: PeerCertificate) =>
        accepts(toText(subject.CN).toLowerCase()) ? undefined : new Error(ANOTHER);
      const asking = request(
        address,
        {
          method,
          headers: headers as Record<string, string>,
          signal: signal ?? undefined,
          ca: [...roots],
          checkServerIdentity,
          agent: false,
        },
        answer => {
          bytesOf({ body: answer as never }).then(
            bytes => resolve(new Response(bytes, { status: answer.statusCode })),
            reject,
          );
        },
      );
      asking.on('error', cause => reject(new Error(cause.message, { cause })));
      asking.end(body);
    });

/**
 * The way to a bridge. Newer ones speak HTTPS alone (September 2026), with a certificate of their maker's; the others
 * are asked by HTTP. One whose id is known is never asked without its certificate: the address holds the key to it.
 */
export function createBridgeLine(roots: readonly string[] = MAKERS_ROOTS) {
  /** By the bridge's address, until it gives no answer. */
  const ids = new Map<string, Promise<string>>();

  async function identify(host: string) {
    let named = '';
    const fetch = withCertificate(roots, name => {
      named = name;
      return true;
    });
    const answer = await askOutside(`https://${host}/api/config`, { fetch, timeoutMs: IDENTIFY_MS }).catch(
      () => null,
    );
    const id = toText(own(answer?.body, 'bridgeid')).toLowerCase();
    return id === named ? id : '';
  }

  return {
    /** In small letters; empty for a bridge without such a certificate. */
    idOf(host: string) {
      const known = ids.get(host) ?? identify(host);
      ids.set(host, known);
      return known;
    },
    /** Null when another device answers there. */
    async ask(host: string, id: string, path: string, question: Parameters<AskOutside>[1]) {
      const scheme = id ? 'https' : 'http';
      const fetch = id ? withCertificate(roots, name => name === id) : undefined;
      try {
        const answer = await askOutside(`${scheme}://${host}${path}`, { ...question, fetch });
        if (!answer.ok) ids.delete(host);
        return answer;
      } catch (error) {
        ids.delete(host);
        if (id && NOT_THIS_ONE.test(messageOf(error))) return null;
        throw error;
      }
    },
  };
}
