import { dayOf } from './times.ts';
import { type HelpMessage, isHelperAnswer } from './types.ts';

/** Who a message belongs to, for whoever reads it. */
type Side = 'me' | 'helper' | 'them' | 'auto';

const GROUP_WINDOW = 5 * 60_000;

export interface MessageRow {
  message: HelpMessage;
  side: Side;
  /** A line with the day stands before it. */
  startsDay: boolean;
  /** It goes on where the message before it stopped. */
  joins: boolean;
  /** The name and the time stand under it. */
  last: boolean;
  /** The reader's newest: it tells whether it was seen. */
  isReaderLast: boolean;
}

interface View {
  /** The reader is the team. */
  ownerSide: boolean;
  /** Everything of the team looks alike. */
  team: boolean;
}

export function groupMessages(messages: readonly HelpMessage[], { ownerSide, team }: View): MessageRow[] {
  const sideOf = (message: HelpMessage): Side => {
    if (message.auto && !team) return 'auto';
    if (message.fromOwner === ownerSide) return 'me';
    return isHelperAnswer(message) ? 'helper' : 'them';
  };
  const rows = messages.map(message => ({ message, side: sideOf(message) }));
  const readerLast = rows.findLastIndex(({ message, side }) => side === 'me' && !message.auto);

  const isNewDay = (index: number) =>
    index === 0 || dayOf(messages[index]!.createdAt) !== dayOf(messages[index - 1]!.createdAt);
  function joins(index: number) {
    const [before, row] = [rows[index - 1], rows[index]];
    if (!before || !row || before.side !== row.side || row.side === 'auto' || isNewDay(index)) return false;
    const gap = +new Date(row.message.createdAt) - +new Date(before.message.createdAt);
    return gap < GROUP_WINDOW;
  }
  return rows.map((row, index) => ({
    ...row,
    startsDay: isNewDay(index),
    joins: joins(index),
    last: index === readerLast || !joins(index + 1),
    isReaderLast: index === readerLast,
  }));
}
