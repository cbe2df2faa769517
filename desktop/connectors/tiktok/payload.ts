import { isList, isObject, isText, own, toNumber, toText } from '#shared/settings/rules.ts';

/**
 * Reads TikTok's decoded messages. TikTok has changed its schema more than once: each reader tries the names of all
 * of them in a fixed order.
 */

/** The first of these members that holds anything. */
export const firstOf = (record: unknown, ...names: string[]): unknown =>
  names.map(name => own(record, name)).find(Boolean);

/** The first of these members that is there at all, also as 0. */
export const firstGiven = (record: unknown, ...names: string[]): unknown =>
  names.map(name => own(record, name)).find(value => value !== undefined && value !== null);

/** Zero where it is no number. */
export const count = (value: unknown): number => toNumber(value) || 0;

/** An id as text. The schema fills one that wasn't sent with 0. */
const idText = (value: unknown): string => (toText(value) === '0' ? '' : toText(value));
const idOf = (record: unknown, ...names: string[]): string =>
  names.map(name => idText(own(record, name))).find(Boolean) ?? '';

/** The text of a plain value, or of TikTok's templates: a pattern with numbered places, and what fills them. */
export function textStructToString(value: unknown): string {
  if (!isObject(value)) return toText(value);
  const pieces = ['piecesList', 'pieces', 'pieces_list'].map(name => own(value, name)).find(isList) ?? [];
  const pattern = toText(firstOf(value, 'defaultPattern', 'default_pattern')).trim();
  const filled = pattern.replace(/\{(\d+)\}/g, (_, place) => textStructToString(pieces[Number(place)]));
  const joined = () => pieces.map(textStructToString).filter(Boolean).join(' ').trim();
  const viewer = own(own(value, 'userValue'), 'user');
  return (
    filled.trim() ||
    joined() ||
    toText(own(value, 'key')).trim() ||
    toText(firstOf(value, 'text', 'stringValue')) ||
    (viewer ? resolveUserName(viewer) : '')
  );
}

/** A localized notice that slipped onto the chat channel with its places unfilled. No viewer types those. */
export const isLeakedSocialTemplate = (text: string) => /\{\d+:\w+\}/.test(text);

export const userIdOf = (user: unknown) => idOf(user, 'userId', 'id');

export function resolveUserName(user: unknown): string {
  const named = ['nickname', 'uniqueId', 'displayId'].map(name => textStructToString(own(user, name)));
  return named.find(Boolean) || userIdOf(user) || 'anon';
}

/** The handle. */
export const resolveUniqueId = (user: unknown) => toText(firstOf(user, 'uniqueId', 'displayId'));

export const readMsgId = (data: unknown) =>
  idOf(own(data, 'common'), 'msgId') || idOf(data, 'msgId', 'msg_id');
export const readGroupId = (data: unknown) =>
  idOf(own(data, 'common'), 'groupId') || idOf(data, 'groupId', 'group_id');

export function chatRoleFlags(data: unknown) {
  const user = own(data, 'user');
  const identity = firstOf(data, 'userIdentity', 'user_identity');
  return {
    isModerator: Boolean(
      own(identity, 'isModeratorOfAnchor') ||
        own(data, 'isModerator') ||
        own(user, 'isModerator') ||
        firstOf(own(user, 'userAttr'), 'isAdmin', 'isSuperAdmin'),
    ),
    isSubscriber: Boolean(
      own(identity, 'isSubscriberOfAnchor') ||
        own(data, 'isSubscriber') ||
        firstOf(user, 'isSubscriber', 'isSubscribe'),
    ),
  };
}

/** The address of a picture. Lists end with the best copy, or with empty texts. */
export function pickUrl(value: unknown): string | null {
  if (isText(value)) {
    if (value.startsWith('http')) return value;
    // Anything else is a path inside TikTok.
    return value.startsWith('//') ? `https:${value}` : null;
  }
  if (isList(value)) {
    for (const item of value.toReversed()) {
      const address = pickUrl(item);
      if (address) return address;
    }
    return null;
  }
  const inner = firstOf(value, 'urlList', 'url_list', 'urls', 'url', 'src', 'uri', 'open_web_url');
  return inner ? pickUrl(inner) : null;
}

const PICTURE_FIELDS = ['imageUrl', 'url_list', 'urlList', 'urls', 'url', 'giftPictureUrl'];

/** The first of these pictures that has an address. */
export function firstPicture(...pictures: unknown[]): string | null {
  for (const picture of pictures) {
    for (const name of PICTURE_FIELDS) {
      const address = pickUrl(own(picture, name));
      if (address) return address;
    }
  }
  return null;
}

/** Smallest first: rows of chat draw it small. */
const AVATAR_FIELDS = [
  'avatarThumb',
  'avatarMedium',
  'avatarLarge',
  'profilePicture',
  'profilePictureMedium',
  'profilePictureLarge',
];

export const extractAvatarUrl = (user: unknown): string | null =>
  AVATAR_FIELDS.map(name => pickUrl(own(user, name))).find(Boolean) ?? null;

/** The stream ended, or was suspended. */
export const isStreamEnd = (control: unknown) => [3, 4].includes(count(own(control, 'action')));
