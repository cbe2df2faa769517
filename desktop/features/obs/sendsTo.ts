import type { ObsTarget } from '#shared/contract/obs.ts';
import { cut, isObject, own, toText } from '#shared/settings/rules.ts';

interface Seen {
  /** It runs on another PC. */
  isElsewhere: boolean;
  /** The streamer has chosen the relay on this PC. */
  isPcChosen: boolean;
}

/** Where OBS's own Stream button sends, without the address or the key. */
export function sendsToFrom(answer: unknown, { isElsewhere, isPcChosen }: Seen): ObsTarget | null {
  const settings = own(answer, 'streamServiceSettings');
  const isSet = ['service', 'server'].some(name => toText(own(settings, name)).trim());
  if (isObject(settings) && !isSet) return { kind: 'none', name: '' };
  const server = toText(own(settings, 'server'));
  // Before the service: OBS keeps that while it sends here.
  if (/^rtmps?:\/\/(?:127\.0\.0\.1|localhost)(?![\w.-])/i.test(server)) {
    return { kind: isElsewhere ? 'custom' : 'sendaro', name: '' };
  }
  // The cloud sends it on to platforms of its own, and nothing of it comes here.
  if (/sendaro/i.test(server)) return { kind: isPcChosen ? 'custom' : 'sendaro', name: '' };
  if (own(answer, 'streamServiceType') === 'rtmp_common') {
    const service = toText(own(settings, 'service')).replace(/\s*-\s*RTMPS?\s*$/i, '');
    const name = cut(service.trim(), 40);
    return name ? { kind: 'service', name } : null;
  }
  return server ? { kind: 'custom', name: '' } : null;
}
