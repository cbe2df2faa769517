import { protocolOf, serverFor } from '#shared/relay/presets.ts';
import { outputUrl, type Target } from './args.ts';

const HIDDEN = '****';

/** Who has a whole address pastes it as the server, and leaves the key empty. */
const keyInServer = (target: Target) =>
  /^rtmps?:\/\/[^/]+\/[^/]+.*(\/[^/]+)$/i.exec(serverFor(target))?.[1] ?? '';

/** Takes the key out of a text, and what an address may hold besides: a password, or what SRT knows a sender by. */
export function createMask(target: Target) {
  const { key } = target;
  const forms = [...new Set(key ? [key, encodeURIComponent(key)] : [keyInServer(target)])].filter(Boolean);
  return (text: string) =>
    forms
      .reduce((masked, form) => masked.replaceAll(form, HIDDEN), text)
      .replace(/(:\/\/)[^/?#\s]*@/g, `$1${HIDDEN}@`)
      .replace(/\b((?:passphrase|streamid)=)[^&\s]+/gi, `$1${HIDDEN}`);
}

/** The output address as the log may have it. */
export function maskedUrl(target: Target) {
  const masked = createMask(target)(outputUrl(target));
  if (protocolOf(serverFor(target)) === 'srt') return masked;
  return masked.replace(/^([a-z]+:\/\/[^/]+\/.*?)[^/]*$/i, `$1${HIDDEN}`);
}
