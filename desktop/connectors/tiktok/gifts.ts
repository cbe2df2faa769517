import type { ChatMessage } from '#shared/records.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { Diagnostics } from './diagnostics.ts';
import {
  count,
  extractAvatarUrl,
  firstGiven,
  firstOf,
  firstPicture,
  pickUrl,
  readGroupId,
  readMsgId,
  resolveUniqueId,
  resolveUserName,
  textStructToString,
  userIdOf,
} from './payload.ts';
import { createRecentGifts } from './recentGifts.ts';

interface Deps {
  emit: (message: ChatMessage) => void;
  diagnostics: Pick<Diagnostics, 'count'>;
  verbose: boolean;
}

/** A gift that can be sent in a streak: each tap ticks, and the last message carries the total. */
const STREAK_GIFT = 1;

const partsOf = (data: unknown) => ({
  gift: own(data, 'gift'),
  details: own(data, 'giftDetails'),
  catalogEntry: own(data, 'extendedGiftInfo'),
});

const giftIdOf = (data: unknown) => count(firstGiven(data, 'giftId') ?? own(own(data, 'gift'), 'id'));
const repeatsOf = (data: unknown) => count(own(data, 'repeatCount')) || 1;

function typeOf(data: unknown): number {
  const { gift, details } = partsOf(data);
  return count(firstGiven(data, 'giftType') ?? own(gift, 'type') ?? own(details, 'giftType'));
}

const hasEnded = (data: unknown) => Boolean(firstGiven(data, 'repeatEnd', 'repeat_end'));

function giftSignatures(data: unknown, repeatCount: number): string[] {
  const messageId = readMsgId(data);
  const groupId = readGroupId(data);
  const user = own(data, 'user');
  const sender = userIdOf(user) || resolveUniqueId(user);
  return [
    ...(messageId ? [`m:${messageId}`] : []),
    ...(groupId ? [`g:${groupId}`] : []),
    `c:${sender}:${giftIdOf(data)}:${repeatCount}`,
  ];
}

function priceOf(data: unknown): number {
  const { gift, details, catalogEntry } = partsOf(data);
  const price =
    firstGiven(gift, 'diamondCount', 'diamond_count') ??
    own(details, 'diamondCount') ??
    own(data, 'diamondCount');
  return count(price) || count(firstGiven(catalogEntry, 'diamond_count', 'diamondCount'));
}

function nameOf(data: unknown): string {
  const { gift, details } = partsOf(data);
  const names = [own(details, 'giftName'), own(gift, 'name'), own(data, 'giftName')];
  return names.map(textStructToString).find(Boolean) ?? 'Gift';
}

function artworkOf(data: unknown): string | null {
  const { gift, details, catalogEntry } = partsOf(data);
  return (
    firstPicture(own(catalogEntry, 'image'), own(catalogEntry, 'icon')) ??
    pickUrl(own(data, 'giftPictureUrl')) ??
    firstPicture(
      own(data, 'giftImage'),
      own(details, 'giftImage'),
      own(details, 'icon'),
      own(gift, 'image'),
      own(gift, 'icon'),
    ) ??
    pickUrl(firstOf(data, 'giftIconUrl', 'iconUrl'))
  );
}

function explainNoPicture(data: unknown) {
  const keys = (part: unknown) => Object.keys(part ?? {}).join(',');
  const { gift, details } = partsOf(data);
  console.log(
    `[tiktok] gift with no image URL: raw keys: ${keys(data)}`,
    `giftDetails keys: ${keys(details)} gift keys: ${keys(gift)}`,
  );
}

/** One event for each gift that was really sent, with the whole streak in it. */
export function createGifts({ emit, diagnostics, verbose }: Deps) {
  const { isDuplicateGift, noteGiftAcceptance } = createRecentGifts();

  function explain(what: string, data: unknown, signatures: string[], more = '') {
    if (!verbose) return;
    const sent = `user=${resolveUniqueId(own(data, 'user'))} giftId=${toText(own(data, 'giftId'))}`;
    console.log(`[tiktok] ${what} sigs=[${signatures.join(', ')}] ${sent} repeat=${repeatsOf(data)}${more}`);
  }

  return (data: unknown) => {
    diagnostics.count('gift');
    if (typeOf(data) === STREAK_GIFT && !hasEnded(data)) return;
    const repeatCount = repeatsOf(data);
    const signatures = giftSignatures(data, repeatCount);
    const repeated = isDuplicateGift(signatures);
    noteGiftAcceptance(!repeated);
    if (repeated) return explain('gift dedup: skipping duplicate', data, signatures);

    explain('gift accepted', data, signatures, ` type=${typeOf(data)} repeatEnd=${hasEnded(data)}`);

    const user = own(data, 'user');
    const giftName = nameOf(data);
    const diamondCount = priceOf(data);
    const giftImageUrl = artworkOf(data);
    if (!giftImageUrl && verbose) explainNoPicture(data);
    emit({
      kind: 'event',
      type: 'gift',
      platform: 'tiktok',
      user: resolveUserName(user),
      userId: userIdOf(user),
      uniqueId: resolveUniqueId(user),
      avatarUrl: extractAvatarUrl(user),
      giftName,
      giftId: giftIdOf(data),
      giftImageUrl,
      diamondCount,
      repeatCount,
      coins: diamondCount * repeatCount,
      value: `${repeatCount}x ${giftName}`,
      timestamp: Date.now(),
    });
  };
}
