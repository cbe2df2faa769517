/*
 * Turns TikTok's gift messages into single gift events. Ticks of a running streak are only
 * remembered; the message that ends the streak, or a gift that has none, goes on to `accept`,
 * which drops repeats and emits the event. Streaks whose end got lost are counted from their last
 * tick, but only when the caller runs `countLost`. `ended` and `counted` remember finished
 * streaks, so that late messages neither revive nor double them.
 */
import type { ChatMessage } from '#shared/records.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';
import { createSeen } from '../../lib/seen.ts';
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
/** Streaks end seconds after the last tap. So long after it, the end was lost with a connection. */
const LOST_END_MS = 30_000;
const STREAKS_MAX = 500;

/**
 * The places where a message may describe its gift. The readers below try them in turn, as any of
 * them can be missing.
 */
const partsOf = (data: unknown) => ({
  gift: own(data, 'gift'),
  details: own(data, 'giftDetails'),
  catalogEntry: own(data, 'extendedGiftInfo'),
});

const giftIdOf = (data: unknown) => count(firstGiven(data, 'giftId') ?? own(own(data, 'gift'), 'id'));
/**
 * A missing count or 0 means one gift.
 */
const repeatsOf = (data: unknown) => count(own(data, 'repeatCount')) || 1;

function typeOf(data: unknown): number {
  const { gift, details } = partsOf(data);
  return count(firstGiven(data, 'giftType') ?? own(gift, 'type') ?? own(details, 'giftType'));
}

const hasEnded = (data: unknown) => Boolean(firstGiven(data, 'repeatEnd', 'repeat_end'));

/** By what a gift is known that TikTok sends again. The same gift once more has ids of its own. */
function giftSignatures(data: unknown, repeatCount: number): string[] {
  // With a group id, the whole streak of a sender shares one signature. Without one, sender, gift
  // and count have to do: gift 12 sent three times by user 7 is "c:7:12:3", and five times
  // "c:7:12:5".
  const messageId = readMsgId(data);
  const groupId = readGroupId(data);
  const user = own(data, 'user');
  const sender = userIdOf(user) || resolveUniqueId(user);
  return [
    ...(messageId ? [`m:${messageId}`] : []),
    groupId ? `g:${sender}:${groupId}` : `c:${sender}:${giftIdOf(data)}:${repeatCount}`,
  ];
}

function priceOf(data: unknown): number {
  const { gift, details, catalogEntry } = partsOf(data);
  const price =
    firstGiven(gift, 'diamondCount', 'diamond_count') ??
    own(details, 'diamondCount') ??
    own(data, 'diamondCount');
  // A price of 0 in the message counts as unknown, so the catalog entry is asked then too.
  return count(price) || count(firstGiven(catalogEntry, 'diamond_count', 'diamondCount'));
}

function nameOf(data: unknown): string {
  const { gift, details } = partsOf(data);
  const names = [own(details, 'giftName'), own(gift, 'name'), own(data, 'giftName')];
  return names.map(textStructToString).find(Boolean) ?? 'Gift';
}

/**
 * The catalog entry's picture comes first, then the addresses and images in the message. Null
 * where none of them has one.
 */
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
  /** The last tick of each running streak. */
  const running = new Map<string, { data: unknown; at: number }>();
  // Streaks that are over. A tick that arrives after the end must not put its streak back among
  // the running ones.
  const ended = createSeen(STREAKS_MAX);
  // Streaks that `countLost` has already emitted. If their end comes after all, `handle` passes
  // over it.
  const counted = createSeen(STREAKS_MAX);

  function explain(what: string, data: unknown, signatures: string[], more = '') {
    if (!verbose) return;
    const sent = `user=${resolveUniqueId(own(data, 'user'))} giftId=${toText(own(data, 'giftId'))}`;
    console.log(`[tiktok] ${what} sigs=[${signatures.join(', ')}] ${sent} repeat=${repeatsOf(data)}${more}`);
  }

  // The one way to an event, for finished gifts and lost streaks alike. Both results of the
  // duplicate check are noted before a repeat is dropped.
  function accept(data: unknown) {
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
    // `repeatCount` holds the whole streak: a gift of 5 diamonds with a count of 3 gives 15 coins
    // and the value "3x" with its name.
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
  }

  return {
    handle(data: unknown) {
      diagnostics.count('gift');
      const streak = readGroupId(data);
      if (typeOf(data) === STREAK_GIFT && !hasEnded(data)) {
        // Each tick replaces the one before, so the last known count is at hand if the end gets
        // lost. `performance.now` isn't moved by changes to the system clock. A tick without a
        // group id can't be matched to an end and isn't kept.
        if (streak && !ended.has(streak)) running.set(streak, { data, at: performance.now() });
        keepNewest(running, STREAKS_MAX);
        return;
      }
      // From here on the gift is final: a streak's last message, or a gift of another type. The
      // streak is marked as ended even if its count is then skipped.
      running.delete(streak);
      if (streak) ended.add(streak);
      if (!counted.has(streak)) accept(data);
    },
    /** For another channel. */
    forget: () => running.clear(),
    /** Counts the streaks whose end never came, as far as they were heard. */
    countLost() {
      for (const [streak, { data, at }] of running) {
        // Measured from the last tick, so a long streak that still ticks is left alone. A Map
        // allows deleting entries while it is walked.
        if (performance.now() - at < LOST_END_MS) continue;
        running.delete(streak);
        ended.add(streak);
        counted.add(streak);
        // Uses the last tick's count: after ticks of 1, 2 and 3 without an end, the event says 3.
        // Taps after that tick aren't in it.
        accept(data);
      }
    },
  };
}
