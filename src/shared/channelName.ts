import { queryPlatforms } from './platforms/list.ts';
import { toText } from './settings/rules.ts';

const SCHEME = /^[a-z][a-z\d+.-]*:\/\//i;

const BEFORE_NAME = new Set(['popout', 'channel', 'c', 'user']);

/** The bare name of a channel, also of one that was pasted as its address or with an at sign. */
export function channelNameFromUrl(text: string): string {
  const [address = ''] = text.trim().split(/[?#]/, 1);
  const parts = address
    .replace(SCHEME, '')
    .split('/')
    .map(part => part.trim())
    .filter(Boolean);
  const hasHost = (SCHEME.test(address) || parts.length > 1) && parts[0]?.includes('.');
  const names = hasHost ? parts.slice(1) : parts;
  // Somebody may be called so.
  const name =
    names.find(part => part.startsWith('@')) ??
    names.find(part => !BEFORE_NAME.has(part)) ??
    names.at(-1) ??
    '';
  return name.replace(/^@/, '').trim();
}

/** What the addresses of channels begin with: "twitch.tv/". Some have an @ before the name. */
const STARTS = queryPlatforms().flatMap(({ channelAddress }) => channelAddress ?? []);
const SITES = STARTS.map(start => start.replace('@', ''));

/** A channel or one of its pages. What lies deeper is a clip or a video, which somebody wants to show. */
const PAGES = 'about|chat|clips|community|featured|home|live|playlists|posts|schedule|shorts|streams|videos';
const CHANNEL = new RegExp(
  String.raw`^(@|(?:popout|channel|c|user)/)?[^/?#\s]+(?:/(?:${PAGES})?)?(?=[?#\s]|$)`,
);

function isChannel(address: string) {
  const at = SITES.findIndex(site => address.startsWith(site));
  if (at < 0) return false;
  const [found, marked] = CHANNEL.exec(address.slice(SITES[at]!.length)) ?? [];
  // "youtube.com/watch" is nobody.
  return found !== undefined && (marked !== undefined || !STARTS[at]!.endsWith('@'));
}

/** Whom somebody means who types "Ann", "@Ann", wide as on a Japanese keyboard, or the address of Ann's channel. Other words stay as they are. */
export function namedViewer(typed: unknown): string {
  const text = toText(typed).trim();
  const address = text
    .replace(SCHEME, '')
    .replace(/^(?:www|m)\./i, '')
    .toLowerCase();
  return isChannel(address) ? channelNameFromUrl(text) : text.replace(/^[@＠]/, '');
}

/** How a name stands behind "https://twitch.tv/" and its like; any other text as it is. */
export function inChannelAddress(name: string, before: string): string {
  const place = before.toLowerCase();
  const start = STARTS.find((start, index) => place.endsWith(start) || place.endsWith(SITES[index]!));
  if (!start) return name;
  const bare = namedViewer(name);
  return bare && start.endsWith('@') && !place.endsWith('@') ? `@${bare}` : bare;
}
