import type { ShownMessage } from '#shared/contract/hub.ts';
import { isTest } from '#shared/removal.ts';
import { mapOf, own, toNumber } from '#shared/settings/rules.ts';
import { isLineOfStream, redeemedTitle, type StreamTotals } from '#shared/streamTotals.ts';
import type { Keeper } from '../lib/keeper.ts';
import { isSupporter } from './savedChat.ts';
import type { Stream } from './stream/index.ts';

interface Deps {
  keeper: Keeper;
  stream: () => Readonly<Stream> | null;
  /** What pages get that open later. */
  recent: () => readonly ShownMessage[];
}

/** A gift is its giver's. */
const isGiving = (message: ShownMessage) =>
  isSupporter(message) && message.eventClass !== 'sub_gift_received' && !isTest(message);
/** What the streamer sent to several chats is one line. */
const isLine = (message: ShownMessage) =>
  isLineOfStream(message) && !(message.echoPlatforms && message.echoPlatforms.length > 1);

/** Titles may be called like anything that objects have. */
const raise = (counts: Map<string, number>, key: string) => void counts.set(key, (counts.get(key) ?? 0) + 1);
const savedCounts = mapOf(1000, value => toNumber(value) || undefined);
const toCounts = (saved: unknown) => new Map(Object.entries(savedCounts(saved) ?? {}));

/** What viewers have said and given in this stream: of all that, pages that open later get only the newest. */
export function createStreamTotals({ keeper, stream, recent }: Deps) {
  let known = none(0);
  const shown = (): StreamTotals => ({
    supporters: known.supporters,
    lines: Object.fromEntries(known.lines),
    redeems: Object.fromEntries(known.redeems),
  });
  const file = keeper.file({
    name: 'stream-totals.json',
    area: 'stream',
    subject: 'streams',
    holds: 'object',
    content: () => ({ stream: known.stream, ...shown() }),
  });

  function none(id: number) {
    return {
      stream: id,
      supporters: 0,
      lines: new Map<string, number>(),
      redeems: new Map<string, number>(),
    };
  }
  function count(message: ShownMessage) {
    if (isLine(message)) raise(known.lines, message.platform);
    if (!isGiving(message)) return;
    const title = redeemedTitle(message);
    if (title) raise(known.redeems, title);
    else known.supporters += 1;
  }

  /** What came since the stream began, ahead of the news of it, is its own. Answers whether it is another one. */
  function follow() {
    const { id = 0, startedAt = 0 } = stream() ?? {};
    if (id === known.stream) return false;
    known = none(id);
    for (const message of recent()) if (Number(message.timestamp) >= startedAt) count(message);
    return true;
  }

  return {
    load() {
      const saved = file.load();
      const id = toNumber(own(saved, 'stream')) || 0;
      if (id === 0) return;
      known = {
        stream: id,
        supporters: toNumber(own(saved, 'supporters')) || 0,
        lines: toCounts(own(saved, 'lines')),
        redeems: toCounts(own(saved, 'redeems')),
      };
    },
    /** After it has joined the recent ones. */
    add(message: ShownMessage) {
      if (!isLine(message) && !isGiving(message)) return;
      if (!follow()) count(message);
      file.changed();
    },
    now() {
      follow();
      return shown();
    },
  };
}
export type StreamTotalsKeeper = ReturnType<typeof createStreamTotals>;
