import { type PublicPreset, presetOf } from '#shared/relay/presets.ts';

/** Only Twitch promises how its keys begin: a rule too many locks streamers out. */
const BEGINNINGS: Readonly<Record<string, string>> = { twitch: 'live_' };
/** What is shorter is a channel's name or a title, and no platform's key. */
const SHORTEST = 8;

/** How its server's address may begin. */
export const serverSchemes = (platform: string) =>
  presetOf(platform).srtOnly ? ['srt://'] : ['rtmp://', 'rtmps://', 'srt://'];

/** Such as the address of a web page. Empty is no fault. */
export function isWrongServer(platform: string, server: string) {
  const address = server.trim().toLowerCase();
  return address !== '' && !serverSchemes(platform).some(scheme => address.startsWith(scheme));
}

/** How this platform's keys begin, where this one doesn't; else "". */
export function missingBeginning(platform: string, key: string): string {
  const beginning = Object.hasOwn(BEGINNINGS, platform) ? BEGINNINGS[platform]! : '';
  return key.trim() && !key.trim().startsWith(beginning) ? beginning : '';
}

/** It can't be a stream key. On a server of one's own, any word may be one. */
export function isNoKey({ category }: Pick<PublicPreset, 'category'>, typed: string): boolean {
  const key = typed.trim();
  if (!key) return false;
  return /\s|:\/\//.test(key) || (category !== 'custom' && key.length < SHORTEST);
}

const withoutEnd = (address: string) => address.trim().replace(/\/+$/, '');

/**
 * The key alone, where somebody pasted the server's address with the key on its end; null for anything else. The
 * servers are those that are known: without them, the part after the application counts as the key.
 */
export function keyFromAddress(pasted: string, servers: readonly string[]): string | null {
  const text = pasted.trim();
  if (!/^rtmps?:\/\//i.test(text)) return null;
  const known = servers.map(withoutEnd).find(server => server && text.startsWith(`${server}/`));
  const rest = known ? text.slice(known.length + 1) : (/^\w+:\/\/[^/]+\/[^/]+\/(.+)$/.exec(text)?.[1] ?? '');
  return withoutEnd(rest) || null;
}
