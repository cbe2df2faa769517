/*
 * Turns the badge data of one TikTok message into a short list of chips for display. The first
 * badge list found is read entry by entry; the level, the gifter rank and the fan club told
 * elsewhere in the message follow. All of them go through one collector, made anew for each
 * message, which merges a chip with a known one of its kind. The order matters: what came first
 * keeps its picture and text, and later sources fill only what is still missing.
 */
import { isList, isObject, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { count, firstOf, firstPicture } from './payload.ts';

export interface TikTokBadge {
  url: string | null;
  text: string | null;
  /** The kind: overlays and the read-aloud audience go by it. */
  set_id: string;
  /**
   * The kind and the text, as "topGifter:#1", or the kind alone while there is no text.
   */
  id: string;
}

/**
 * A number that isn't listed, such as 9, becomes the plain kind "badge".
 */
const BADGE_SCENE = new Map([
  [1, 'moderator'],
  [2, 'firstRecharge'],
  [3, 'friend'],
  [4, 'subscriber'],
  [5, 'activity'],
  [6, 'topGifter'],
  [7, 'newSubscriber'],
  [8, 'userGrade'],
  [10, 'fansClub'],
  [11, 'livePro'],
  [12, 'anchor'],
]);

/**
 * Finds "2" in a picture address that holds "top_gifter_2" or "gifter_rank_2".
 */
const RANK_IN_PICTURE = /(?:top_gifter|gifter_rank)_(\d+)/i;
const RANK_IN_ADDRESS = /[?&]rank=(\d+)/i;
/** Only the first three ranks show. */
const podium = (rank: unknown): string => (/^[123]$/.test(toText(rank)) ? toText(rank) : '');

const trimmed = (value: unknown) => toText(value).trim();

/** Badge texts carry their pieces as plain text, and their label as the key. */
function badgeText(value: unknown): string {
  const pieces = itemsOf(own(value, 'pieces')).filter(Boolean).map(toText);
  const pattern = toText(firstOf(value, 'defaultPattern', 'default_pattern'));
  // "Lv. {0}" with the piece "5" gives "Lv. 5"; a place without a piece becomes empty. If nothing
  // is left, the pieces themselves are joined, and the key comes last.
  const filled = pattern.replace(/\{(\d+)\}/g, (_, place) => pieces[Number(place)] ?? '').trim();
  return filled || pieces.join(' ') || trimmed(own(value, 'key'));
}

/**
 * The number of the profile card goes first, then the first level written into one of the
 * pictures, in the order listed here.
 */
function embeddedNumber(badge: unknown): string {
  const combine = own(badge, 'combine');
  const panel = own(own(own(combine, 'profileCardPanel'), 'profileContent'), 'numberConfig');
  const pictures = [
    own(own(combine, 'icon'), 'icon') ?? own(combine, 'icon'),
    own(own(badge, 'image'), 'image'),
    own(own(combine, 'background'), 'image'),
    own(own(combine, 'backgroundDarkMode'), 'image'),
  ];
  const levels = pictures.map(picture => trimmed(own(own(picture, 'content'), 'level')));
  return trimmed(own(panel, 'number')) || levels.find(Boolean) || '';
}

function textOf(badge: unknown): string {
  const combine = own(badge, 'combine');
  const str = own(badge, 'str');
  // A level of "0" counts as none, so the search goes on to the number inside the pictures.
  const level = toText(own(own(badge, 'logExtra'), 'level'));
  return (
    badgeText(own(combine, 'text')) ||
    badgeText(own(badge, 'text')) ||
    trimmed(own(combine, 'str')) ||
    (isText(str) ? str.trim() : trimmed(own(str, 'str'))) ||
    (level === '0' ? '' : level) ||
    embeddedNumber(badge)
  );
}

/** "No. 2" and "Rank 2 of 50" become "2"; "#2" stays. */
function rankText(text: string, badge: unknown): string {
  // Without a text the rank can still stand in the badge's link: "?rank=2" gives "2", while
  // "?rank=7" gives nothing.
  if (!text) {
    const icon = own(own(badge, 'combine'), 'icon');
    const address = firstOf(badge, 'schemaUrl', 'schema_url') ?? own(icon, 'schema');
    return podium(RANK_IN_ADDRESS.exec(toText(address))?.[1]);
  }
  // A text with a single number stays whole, as "Top 3". With several numbers, or in the form "No.
  // 2", only the first number is kept; a text without digits is returned as it is.
  const plain = /^\D*\d+\D*$/.test(text) && !/^No\.\s*\d+$/i.test(text);
  return plain ? text : (/\d+/.exec(text)?.[0] ?? text);
}

function readBadge(badge: unknown, gifterRank: string) {
  const combine = own(badge, 'combine');
  const icon = own(combine, 'icon');
  const url = firstPicture(own(own(badge, 'image'), 'image'), icon, own(icon, 'icon'));
  let kind = BADGE_SCENE.get(toNumber(own(badge, 'badgeScene'))) ?? 'badge';
  let text = textOf(badge);

  const pictured = RANK_IN_PICTURE.exec(url ?? '')?.[1];
  // The picture's rank is used only where the badge has no text of its own.
  if (pictured) text ||= podium(pictured);
  // The picture's address can make a badge a top gifter whatever its scene number says.
  if (kind === 'topGifter' || pictured || /top_gifter/i.test(url ?? '')) {
    kind = 'topGifter';
    // The rank told by the message helps out only when the badge yields none. The "#" gives both
    // the same form, so that the rank added later finds this chip.
    text = rankText(text, badge) || gifterRank;
    if (text && !text.startsWith('#')) text = `#${text}`;
  }
  if (kind === 'userGrade' && /^\d+$/.test(text)) text = `Lv.${text}`;
  return { kind, url, text };
}

/** TikTok often sends one badge twice, once with its picture alone and once with the rank: they become one chip. */
function createChips() {
  const chips: TikTokBadge[] = [];

  // Fills gaps only: a picture or text that is already there stays.
  function complete(chip: TikTokBadge, url: string | null, text: string) {
    chip.url ??= url;
    chip.text ??= text || null;
    if (text) chip.id = `${chip.set_id}:${text}`;
  }

  function put(kind: string, url: string | null, text: string, same: (chip: TikTokBadge) => unknown) {
    // A source that told nothing leaves no empty chip, so callers needn't check first.
    if (!url && !text) return;
    const known = chips.find(chip => chip.set_id === kind && same(chip));
    if (known) complete(known, url, text);
    else chips.push({ url, text: text || null, set_id: kind, id: text ? `${kind}:${text}` : kind });
  }

  return {
    chips,
    // Same kind and same picture, or same kind and same text. The checks for emptiness keep two
    // chips from matching just because both lack a picture or a text.
    add: (kind: string, url: string | null, text: string) =>
      put(kind, url, text, chip => (url && chip.url === url) || (text && chip.text === text)),
    /** There is one at most of this kind. */
    addOnly: (kind: string, url: string | null, text: string) => put(kind, url, text, () => true),
  };
}

function fanClub(user: unknown) {
  const club = own(firstOf(user, 'fansClub', 'fans_club'), 'data');
  const info = firstOf(user, 'fansClubInfo', 'fans_club_info');
  // The club's own level goes before the one in the info part. A name "Lanterns" with level 3
  // reads "Lanterns Lv.3", and level 0 leaves the name alone.
  const level = count(firstOf(club, 'level') ?? own(info, 'fansLevel'));
  const name = trimmed(firstOf(club, 'clubName') ?? own(info, 'fansClubName'));
  return {
    url: firstPicture(own(info, 'badge')),
    text: [name, level ? `Lv.${level}` : ''].filter(Boolean).join(' '),
  };
}

export function extractBadges(data: unknown): TikTokBadge[] {
  const user = own(data, 'user');
  const { chips, add, addOnly } = createChips();
  const gifterRank = podium(firstOf(data, 'topGifterRank') ?? own(user, 'topGifterRank'));

  const lists = [
    own(user, 'badgeList'),
    own(user, 'badges'),
    own(data, 'badges'),
    own(user, 'userBadges'),
    own(data, 'userBadges'),
    own(data, 'userBadgeList'),
  ];
  // The first field that is a list wins, even an empty one; the lists are never joined. Entries
  // that aren't objects are skipped.
  for (const badge of (lists.find(isList) ?? []).filter(isObject)) {
    const { kind, url, text } = readBadge(badge, gifterRank);
    add(kind, url, text);
  }

  const honor = firstOf(user, 'payGrade', 'userHonor', 'user_honor');
  const level = count(own(honor, 'level'));
  if (level >= 1) {
    // The clean icon first: the level stands beside it as text.
    const icons = ['currentHonorIcon', 'newImIconWithLevel', 'imIconWithLevel', 'imIcon', 'diamondIcon'];
    // If the list already brought a level badge, this completes it instead of adding a second one.
    addOnly('userGrade', firstPicture(...icons.map(name => own(honor, name))), `Lv.${level}`);
  }

  // Joins a chip that already reads "#2" when the rank is 2, and otherwise adds one without a
  // picture.
  if (gifterRank) add('topGifter', null, `#${gifterRank}`);

  const { url, text } = fanClub(user);
  addOnly('fansClub', url, text);
  return chips;
}
