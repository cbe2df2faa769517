import type { ChatRow } from '../../../live/index.tsx';
import { createRush } from '../../../overlay/rush.ts';

interface Row extends Pick<ChatRow, 'isFresh'> {
  message: { id: number };
}

/** Tells from the rows' rising numbers whether chat rushes by. */
export function createRushWatch() {
  const rush = createRush();
  let newest = 0;

  return (rows: readonly Row[], now: number) => {
    // A chat that was cleared begins anew.
    if (rows.length === 0) rush.end();
    const ids = rows.filter(({ isFresh }) => isFresh).map(({ message }) => message.id);
    const news = ids.filter(id => id > newest);
    newest = Math.max(newest, ...news);
    return rush.isOn(news.length, now);
  };
}
