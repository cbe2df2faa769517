import { lettersOf, typedAt } from '#shared/sameLetters.ts';

/** Endings that make a bare name a link: "twitch.tv" is one, "Mr.Smith" isn't. */
const COMMON_TLDS = new Set(
  (
    'com net org io co gg tv me ly be app dev xyz info biz live stream link site online shop store gov edu uk us ca ' +
    'de fr ru eu tk to cc fm fyi social media news art pro club lol wtf ai id'
  ).split(' '),
);

/** A site's name has bounds: without them, "a-a-a-" would be read to its end from each of its letters. */
const LINK = /\b(?:(?:https?:\/\/|www\.)\S+|(?:[a-z0-9-]{1,63}\.){1,20}[a-z]{2,}(?:\/\S*)?)/gi;
const CERTAIN = /^(?:https?:\/\/|www\.)|\//;

const isLink = (link: string) => CERTAIN.test(link) || COMMON_TLDS.has(link.slice(link.lastIndexOf('.') + 1));

/** Each with its place and as it was typed; `link` is in lower case, and in plain letters. */
export function linksIn(text: string) {
  const letters = lettersOf(text);
  return Array.from(letters.text.matchAll(LINK), ({ 0: found, index }) => ({
    link: found.toLowerCase(),
    ...typedAt(letters, index, index + found.length),
  })).filter(({ link }) => isLink(link));
}

/** What the pattern finds. Cutting an end off with `replace` would try a long run from each of its places. */
const beginning = (upTo: RegExp, text: string) => upTo.exec(text)?.[0] ?? '';

/** Where a link leads, read as a browser reads it: "good.com@bad.xyz" leads to "bad.xyz". */
function placeOf(link: string) {
  const bare = beginning(/^.*[\p{L}\p{N}/=_-]/su, link.replace(/^[a-z]+:\/\//, ''));
  if (!URL.canParse(`https://${bare}`)) return null;
  const { hostname, pathname, search } = new URL(`https://${bare}`);
  return { site: hostname.replace(/^www\./, ''), path: beginning(/^.*[^/]/s, pathname + search) };
}
type Place = NonNullable<ReturnType<typeof placeOf>>;

const leadsInto = (link: Place, allowed: Place) =>
  (link.site === allowed.site || link.site.endsWith(`.${allowed.site}`)) &&
  link.path.startsWith(allowed.path);

/** True when the text links to a place that `allowed` doesn't name: sites, or beginnings of addresses. */
export function hasForeignLink(text: string, allowed = ''): boolean {
  const links = linksIn(text);
  if (links.length === 0) return false;
  const places = allowed
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean)
    .map(placeOf)
    .filter(place => place !== null);
  return !links.every(({ link }) => {
    const place = placeOf(link);
    return place && places.some(allowed => leadsInto(place, allowed));
  });
}
