import { protocolOf, serverFor } from '#shared/relay/presets.ts';
import { serverSecrets } from '#shared/relay/serverSecrets.ts';
import { outputUrl, type Target } from './args.ts';

const HIDDEN = '****';
/** A shorter one stands in ordinary words too, and what FFmpeg says must stay readable. */
const SHORTEST = 4;

/** Who has a whole address pastes it as the server, and leaves the key empty. */
const keyInServer = (target: Target) =>
  /^rtmps?:\/\/[^/]+\/[^/]+.*(\/[^/]+)$/i.exec(serverFor(target))?.[1] ?? '';

/** Takes the key out of a text, and what the server's address holds besides. */
export function createMask(target: Target) {
  const inServer = [...serverSecrets(serverFor(target)).values()].filter(({ length }) => length >= SHORTEST);
  const secrets = [target.key || keyInServer(target), ...inServer].filter(Boolean);
  const forms = new Set(secrets.flatMap(secret => [secret, encodeURIComponent(secret)]));
  return (text: string) =>
    [...forms].reduce(
      (masked, form) => masked.replaceAll(form, HIDDEN),
      text
        .replace(/(:\/\/)[^/?#\s]*@/g, `$1${HIDDEN}@`)
        .replace(/\b((?:passphrase|streamid)=)[^&\s]+/gi, `$1${HIDDEN}`),
    );
}

/** The output address as the log may have it. */
export function maskedUrl(target: Target) {
  const masked = createMask(target)(outputUrl(target));
  if (protocolOf(serverFor(target)) === 'srt') return masked;
  return masked.replace(/^([a-z]+:\/\/[^/]+\/.*?)[^/]*$/i, `$1${HIDDEN}`);
}
