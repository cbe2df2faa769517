import { lettersOf, typedAt } from '#shared/sameLetters.ts';

/** Endings that make a bare name a link: "twitch.tv" is one, "Mr.Smith" isn't. */
const NO_WORDS = new Set('com net org io ly xyz biz gov edu ru tk cc icu cyou sbs'.split(' '));
const WORDS = new Set(
  (
    'co gg tv me be app dev info live stream link site online shop store uk us ca de fr eu to fm fyi social media ' +
    'news art pro club lol wtf ai id top click win gift'
  ).split(' '),
);

/**
 * A site's name has bounds: without them, "a-a-a-" would be read to its end from each of its letters. Browsers take a
 * Japanese full stop for a dot.
 */
const LINK = /\b(?:(?:https?:\/\/|www\.)\S+|(?:[a-z0-9-]{1,63}[.。]){1,20}[a-z]{2,}(?:\/\S*)?)/gi;
const CERTAIN = /^(?:https?:\/\/|www\.)/;
/** "1.top 2.mid" */
const NUMBERED = /^\d\d?\.[a-z]+$/;

function isLink(link: string) {
  const [name = ''] = link.split('/', 1);
  const ending = name.split(/[.。]/).at(-1)!;
  const hasPath = name !== link;
  if (CERTAIN.test(link) || NO_WORDS.has(ending)) return true;
  // Where people write with that stop, the next sentence follows without a blank: "OK。TV".
  if (name.includes('。')) return hasPath && WORDS.has(ending);
  return hasPath || (WORDS.has(ending) && !NUMBERED.test(name));
}

/** Each with its place and as it was typed; `link` is in lower case, and in plain letters. */
export function linksIn(text: string) {
  const letters = lettersOf(text);
  return Array.from(letters.text.matchAll(LINK), ({ 0: found, index }) => ({
    link: found.toLowerCase(),
    ...typedAt(letters, index, index + found.length),
  })).filter(({ link }) => isLink(link));
}

/** `name`: of a viewer, which may look like a link itself, as "ann.live". */
export const withoutLinks = (text: string, name = '') =>
  linksIn(text)
    .filter(({ typed }) => !name.includes(typed))
    .reduceRight((rest, { index, typed }) => rest.slice(0, index) + rest.slice(index + typed.length), text);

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
