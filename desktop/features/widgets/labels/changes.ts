import type { StreamLabels } from '#shared/contract/labels.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';
import { toUsd } from '../../../lib/currency.ts';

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
const NEW_STREAM: Partial<StreamLabels> = Object.fromEntries(
  Object.entries(NO_LABELS).filter(([name]) => name.startsWith('session')),
);

/** "500" and "x500" alike; 0 where there is no number. */
const numberIn = (value: unknown) => toNumber(toText(value).replace(/[^\d.]/g, '')) || 0;

/** What an event changes; null for nothing. */
export function changesOf(labels: StreamLabels, event: PlatformEvent): Partial<StreamLabels> | null {
  const { eventClass, platform, quantity, money, value, giftName } = event;
  if (eventClass === 'stream_online') return NEW_STREAM;
  const user = toText(event.user).trim();
  if (!user) return null;

  /** Shown as it was given, and compared by what it is worth. */
  function tipped(): Partial<StreamLabels> {
    const { value: amount = 0, currency } = money ?? {};
    const shown = toText(value).trim() || (amount > 0 ? `${amount.toFixed(2)} ${currency ?? 'USD'}` : '');
    const latestDonation = `${user} (${shown})`;
    const dollars = toUsd(amount, currency);
    const isTop = dollars > labels.sessionTopDonationAmount;
    return {
      latestDonation,
      sessionTipCount: labels.sessionTipCount + 1,
      ...(isTop && { sessionTopDonation: latestDonation, sessionTopDonationAmount: dollars }),
    };
  }

  switch (eventClass) {
    case 'follow':
      return { latestFollow: user, sessionFollows: labels.sessionFollows + 1 };
    case 'sub':
    case 'resub':
      return {
        latestSub: user,
        sessionSubs: labels.sessionSubs + 1,
        ...(platform === 'youtube' && { latestMember: user }),
      };
    case 'gift_sub': {
      const count = Math.max(1, quantity || 1);
      return { latestGift: `${user} (x${count})`, sessionSubs: labels.sessionSubs + count };
    }
    case 'virtual_gift': {
      const gift = (toText(value) || toText(giftName) || 'gift').trim();
      const coins = money?.unit === 'coins' ? money.value : 0;
      const sessionGiftCoins = labels.sessionGiftCoins + coins;
      return { latestTiktokGift: `${user} (${gift})`, sessionGiftCoins };
    }
    case 'cheer': {
      const bits = numberIn(value);
      const latestCheer = `${user} (${bits})`;
      const isTop = bits > labels.sessionTopCheerBits;
      return {
        latestCheer,
        sessionBits: labels.sessionBits + bits,
        ...(isTop && { sessionTopCheer: latestCheer, sessionTopCheerBits: bits }),
      };
    }
    case 'raid':
      return { latestRaid: `${user} (${numberIn(value)})` };
    case 'tip':
      return tipped();
    case 'superchat': {
      const changes = tipped();
      return { ...changes, latestSuperchat: changes.latestDonation };
    }
    default:
      return null;
  }
}
