/** What a server's address may hold besides the way there: a password, an SRT passphrase, a key. */
import { SECRET_MASK } from '../secretMask.ts';

/** `place` tells the secrets of one address apart. */
type Change = (secret: string, place: string) => string;

/** Such as "rtmp://me:secret@host". */
const LOGIN = /^([a-z][a-z\d+.-]*:\/\/(?:[^/?#:@]*:)?)([^/?#]*)(?=@)/i;
/** What follows the application: who copies a whole address has the key at its end. */
const BEHIND_APP = /^([a-z][a-z\d+.-]*:\/\/[^/?#]*\/[^/?#]+\/)([^?]+)/i;
/** SRT's stream id may hold any sign but "&". */
const QUERY = /([?&](?:([\w.-]*)=)?)([^&]*)/g;

const SECRET_NAME = /(?<!pb)key|pass|pwd|token|secret|auth|sig|streamid|user|code/i;
/** Such as "latency=200&mode=caller". */
const PLAIN = /^(?:\d{1,7}|[a-z]{1,12})$/i;

/** Of a path: one of its parts is a key, and no name of a studio. */
const holdsKey = (path: string) =>
  path.includes(SECRET_MASK) || path.split('/').some(part => part.length >= 8 && /\d/.test(part));

function replaceSecrets(server: string, change: Change) {
  const changed = server
    .replace(LOGIN, (_, lead: string, secret: string) => lead + change(secret, '@'))
    .replace(BEHIND_APP, (whole, lead: string, path: string) =>
      holdsKey(path) ? lead + change(path, '/') : whole,
    );
  return changed.replace(QUERY, (whole, lead: string, name = '', value = '') =>
    value && (SECRET_NAME.test(name) || !PLAIN.test(value)) ? lead + change(value, `?${name}`) : whole,
  );
}

export const withoutServerSecrets = (server: string) => replaceSecrets(server, () => '');

/** As pages may see it. */
export const maskServer = (server: string) => replaceSecrets(server, secret => secret && SECRET_MASK);

export function serverSecrets(server: string): ReadonlyMap<string, string> {
  const secrets = new Map<string, string>();
  replaceSecrets(server, (secret, place) => {
    secrets.set(place, secret);
    return secret;
  });
  return secrets;
}

/** An address that a page edits, with the stored one's secrets where it still shows the mask. */
export function unmaskServer(sent: string, stored: string) {
  if (!sent.includes(SECRET_MASK)) return sent;
  const known = serverSecrets(stored);
  return replaceSecrets(sent, (secret, place) =>
    secret.replace(SECRET_MASK, () => known.get(place) ?? ''),
  ).replaceAll(SECRET_MASK, '');
}
