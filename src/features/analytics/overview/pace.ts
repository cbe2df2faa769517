import { formatNumber, t } from '../../../i18n/index.ts';

const NOTABLE = 0.15;
/** With fewer chats expected, one more would be news. */
const EXPECTED_MIN = 10;

/** Whether a running stream's chat is busier than usual, and what to do about it. `usual`: in an hour, 0 while unknown. */
export function paceSentences(chats: number, usual: number, hours: number) {
  const expected = usual * hours;
  if (expected < EXPECTED_MIN) {
    return {
      headline: t('Chat so far: {n}', { n: formatNumber(chats) }),
      nudge:
        usual > 0
          ? t('Ask a question to get people talking.')
          : t('After a few streams, this shows if chat is busier or quieter than usual.'),
    };
  }
  const change = chats / expected - 1;
  const pct = formatNumber(Math.round(Math.abs(change) * 100));
  if (change >= NOTABLE) {
    return {
      headline: t('Chat is {pct}% busier than usual.', { pct }),
      nudge: t('Good moment to ask people to follow.'),
    };
  }
  if (change <= -NOTABLE) {
    return {
      headline: t('Chat is {pct}% quieter than usual.', { pct }),
      nudge: t('Ask a question or say hi to someone new below.'),
    };
  }
  return {
    headline: t('Chat is about as busy as usual.'),
    nudge: t('Ask a question to get people talking.'),
  };
}
