/*
 * Works out which stream labels a single event changes, without changing them itself. The caller
 * passes in the current labels, merges the returned part over them and hands the result in with
 * the next event; running counts and top amounts depend on that. Events that touch no label, or
 * have no name to show, give null.
 */
import { valueWords, type Words } from '#shared/amountWords.ts';
import type { StreamLabels } from '#shared/contract/labels.ts';
import { streamEvent } from '#shared/events.ts';
import { giverName } from '#shared/giverName.ts';
import { hasMembers } from '#shared/platforms/list.ts';
import type { MoneyAmount, PlatformEvent } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';

/**
 * Also the pattern for loading: a saved value is taken only if its type matches the one here.
 * Names that begin with "session" are set back with each stream.
 */
export const NO_LABELS: StreamLabels = {
  latestFollow: '',
  latestSub: '',
  latestGift: '',
  latestCheer: '',
  latestRaid: '',
  latestDonation: '',
  sessionTopCheer: '',
  sessionTopCheerBits: 0,
  sessionFollows: 0,
  sessionSubs: 0,
  latestTiktokGift: '',
  sessionBits: 0,
  sessionGiftCoins: 0,
  sessionTopDonation: '',
  sessionTopDonationAmount: 0,
  latestMember: '',
  latestSuperchat: '',
  sessionTipCount: 0,
};
/**
 * The latest names are left out, so they stay on show when a new stream begins.
 */
export const NEW_STREAM: Partial<StreamLabels> = Object.fromEntries(
  Object.entries(NO_LABELS).filter(([name]) => name.startsWith('session')),
);

/** What an event changes; null for nothing. */
export function changesOf(
  labels: StreamLabels,
  message: PlatformEvent,
  words: Words,
): Partial<StreamLabels> | null {
  const { platform } = message;
  const event = streamEvent(message);
  const user = giverName(toText(message.user).trim(), words.t);
  if (!user) return null;

  const amount = valueWords(message, words).trim();
  /** Shown as it was given, and compared by what it is worth. */
  function tipped(money: MoneyAmount | null): Partial<StreamLabels> {
    // Money without a known value in dollars still becomes the latest donation and is counted, but
    // can't become the top one.
    const dollars = money?.usd ?? 0;
    const latestDonation = `${user} (${amount})`;
    // An equal amount doesn't replace the top one; the first to give it keeps the place.
    const isTop = dollars > labels.sessionTopDonationAmount;
    return {
      latestDonation,
      sessionTipCount: labels.sessionTipCount + 1,
      ...(isTop && { sessionTopDonation: latestDonation, sessionTopDonationAmount: dollars }),
    };
  }

  switch (event.eventClass) {
    case 'follow':
      return { latestFollow: user, sessionFollows: labels.sessionFollows + 1 };
    case 'sub':
    case 'resub':
      return {
        latestSub: user,
        sessionSubs: labels.sessionSubs + 1,
        ...(hasMembers(platform) && { latestMember: user }),
      };
    case 'gift_sub': {
      const { quantity: count } = event;
      // A gift of 5 adds 5 subs here. The receiving side of a gift changes nothing below, or they
      // would count twice.
      return { latestGift: `${user} (x${count})`, sessionSubs: labels.sessionSubs + count };
    }
    case 'virtual_gift': {
      // Other units would distort the sum of coins, so they add 0; the gift itself is still shown.
      const coins = event.money?.unit === 'coins' ? event.money.value : 0;
      const sessionGiftCoins = labels.sessionGiftCoins + coins;
      return { latestTiktokGift: `${user} (${amount || words.t('gift')})`, sessionGiftCoins };
    }
    case 'cheer': {
      // Bits are compared as they are, with no conversion to dollars.
      const bits = event.money?.value ?? 0;
      const latestCheer = `${user} (${bits})`;
      const isTop = bits > labels.sessionTopCheerBits;
      return {
        latestCheer,
        sessionBits: labels.sessionBits + bits,
        ...(isTop && { sessionTopCheer: latestCheer, sessionTopCheerBits: bits }),
      };
    }
    case 'raid':
      return { latestRaid: `${user} (${event.viewers})` };
    case 'tip':
      return tipped(event.money);
    case 'superchat': {
      const changes = tipped(event.money);
      // Counts as a donation as well, so one event sets both labels to the same text.
      return { ...changes, latestSuperchat: changes.latestDonation };
    }
    case 'sub_gift_received':
    case 'like':
    case 'share':
    case 'join':
    case 'clip':
    case 'reward':
    case 'live':
    case 'stream_online':
    case 'stream_offline':
    case 'ad_break':
    case 'moderation':
    case 'other':
      return null;
  }
}
