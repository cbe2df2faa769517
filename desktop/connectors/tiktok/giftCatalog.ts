/*
 * Reads entries of the gift catalog, whose fields come in more than one spelling, and looks gifts
 * up by name or id. The functions keep no state: the caller passes the list in each time.
 */
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { count, firstGiven, firstPicture, pickUrl } from './payload.ts';

const priceOf = (gift: unknown) => firstGiven(gift, 'diamond_count', 'diamondCount');
const nameOf = (gift: unknown) => toText(own(gift, 'name'));

export function pictureOf(gift: unknown) {
  const [image, icon] = [own(gift, 'image'), own(gift, 'icon')];
  // The image wins over the icon, and each is tried in two ways before the next.
  return firstPicture(image) ?? pickUrl(image) ?? firstPicture(icon) ?? pickUrl(icon);
}

/** A gift's id differs between regions while its name stays the same: names come first. */
export function lookupGift(gifts: unknown, nameOrId: unknown) {
  // The whole list is searched by name before any id is tried, so a gift named "100" beats one
  // with the id 100. An empty question finds nothing, not even a gift without a name.
  const asked = toText(nameOrId).trim();
  const known = itemsOf(gifts);
  const found =
    known.find(gift => asked && nameOf(gift).toLowerCase() === asked.toLowerCase()) ??
    known.find(gift => /^\d+$/.test(asked) && toNumber(own(gift, 'id')) === Number(asked));
  if (!found) return null;
  return {
    giftId: count(own(found, 'id')),
    giftName: nameOf(found),
    diamondCount: count(priceOf(found)),
    giftImageUrl: pictureOf(found),
  };
}

export const sampleOf = (gifts: unknown) =>
  itemsOf(gifts)
    .slice(0, 3)
    .map(gift => ({
      id: count(own(gift, 'id')),
      name: nameOf(gift),
      diamond_count: count(priceOf(gift)),
      imageUrl: pictureOf(gift),
    }));

/** For the log: the shape of one entry tells why a gift has no picture. */
export function describeCatalog(gifts: unknown[]): string[] {
  // The same gift is preferred each time, so that logs can be compared; otherwise the first one
  // serves.
  const gift = gifts.find(one => nameOf(one) === 'Galaxy' || own(one, 'id') === 6427) ?? gifts[0];
  const size = `gift catalog: ${gifts.length} entries`;
  if (!gift) return [size];
  const keys = (part: unknown) => Object.keys(part ?? {}).join(',');
  const [image, icon] = [own(gift, 'image'), own(gift, 'icon')];
  const [address = ''] = itemsOf(firstGiven(image, 'url_list', 'urlList'));
  const shape = `image=${keys(image)} icon=${keys(icon)} url=${address}`;
  return [size, `sample gift: id=${own(gift, 'id')} name=${nameOf(gift)} ${shape}`];
}
