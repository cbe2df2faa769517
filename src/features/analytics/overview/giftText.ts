/*
 * Builds one phrase for a supporter's gifts out of the counts above zero and leaves the joining to
 * formatList. Tips read as an exact sum from `tipped` where it is given, and as "about" the `tips`
 * figure otherwise.
 */
import { moneyWords } from '#shared/amountWords.ts';
import type { SupporterRow } from '#shared/contract/viewerMetrics.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { pageWords, t, tp } from '../../../i18n/index.ts';
import { moneyText } from '../formats.ts';

/** What a supporter gave, in the words of each platform. */
export function giftText({ coins, bits, subs, tips, tipped }: Omit<SupporterRow, 'key'>) {
  const parts = [
    coins > 0 && tp(coins, '{count} coin', '{count} coins'),
    bits > 0 && tp(bits, '{count} bit', '{count} bits'),
    subs > 0 && tp(subs, '{count} sub', '{count} subs'),
    tips > 0 &&
      (tipped
        ? t('{money} in tips', { money: moneyWords(tipped, pageWords) })
        : t('about {money} in tips', { money: moneyText(tips) })),
  ];
  // A count of 0 leaves `false` in its place, so it has to go before the rest is joined.
  return formatList(parts.filter(part => part !== false));
}
