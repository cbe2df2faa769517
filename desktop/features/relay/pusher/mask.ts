import { protocolOf, serverFor } from '#shared/relay/presets.ts';
import { outputUrl, type Target } from './args.ts';

const HIDDEN = '****';

/** Takes the key out of a text, and what an address may hold besides: a password or SRT's passphrase. */
export function createMask({ key }: Pick<Target, 'key'>) {
  const forms = key ? [...new Set([key, encodeURIComponent(key)])] : [];
  return (text: string) =>
    forms
      .reduce((masked, form) => masked.replaceAll(form, HIDDEN), text)
      .replace(/(:\/\/)[^/?#\s]*@/g, `$1${HIDDEN}@`)
      .replace(/\b(passphrase=)[^&\s]+/gi, `$1${HIDDEN}`);
}

/** The output address as the log may have it. */
export function maskedUrl(target: Target) {
  const masked = createMask(target)(outputUrl(target));
  if (protocolOf(serverFor(target)) === 'srt') return masked.replace(/([?&]streamid=)[^&]*/, `$1${HIDDEN}`);
  return masked.replace(/^([a-z]+:\/\/[^/]+\/.*?)[^/]*$/i, `$1${HIDDEN}`);
}
