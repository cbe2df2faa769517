/*
 * Puts what somebody gave into one list of words, kind by kind in a fixed order, leaving out what
 * is zero. Money is told by `tipped` or `superchatted` where they are there, and otherwise as
 * "about" the dollar estimate.
 */
import { moneyWords } from '#shared/amountWords.ts';
import type { GivenAmounts, SupporterRow } from '#shared/contract/viewerMetrics.ts';
import { hasMembers } from '#shared/platforms/list.ts';
import { formatList } from '../../i18n/formatList.ts';
import { pageWords, t, tp } from '../../i18n/index.ts';
import { moneyText } from './formats.ts';

type Given = GivenAmounts & Partial<Pick<SupporterRow, 'tipped' | 'superchatted'>> & { platform: string };

function subsText(count: number, platform: string) {
  return hasMembers(platform)
    ? tp(count, '{count} membership', '{count} memberships')
    : tp(count, '{count} sub', '{count} subs');
}

/** What somebody gave, in the words of each platform; empty for nothing. */
export function giftText({ platform, coins, bits, subs, tips, superchats, tipped, superchatted }: Given) {
  // Each count is compared with 0 so that a missing kind becomes `false`; a bare 0 would pass the
  // filter below and end up in the list.
  const parts = [
    coins > 0 && tp(coins, '{count} coin', '{count} coins'),
    bits > 0 && tp(bits, '{count} bit', '{count} bits'),
    subs > 0 && subsText(subs, platform),
    tips > 0 &&
      (tipped
        ? t('{money} in tips', { money: moneyWords(tipped, pageWords) })
        : t('about {money} in tips', { money: moneyText(tips) })),
    superchats > 0 &&
      (superchatted
        ? t('{money} in Super Chats', { money: moneyWords(superchatted, pageWords) })
        : t('about {money} in Super Chats', { money: moneyText(superchats) })),
  ];
  return formatList(parts.filter(part => part !== false));
}
