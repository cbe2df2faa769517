import type { ShownMessage } from '#shared/contract/hub.ts';
import { isTest } from '#shared/removal.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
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
const isCounted = (message: ShownMessage) =>
  isSupporter(message) && message.eventClass !== 'sub_gift_received' && !isTest(message);

/** How often viewers have given in this stream: of all that, pages that open later get only the newest. */
export function createSupporterCount({ keeper, stream, recent }: Deps) {
  let known = { stream: 0, count: 0 };
  const file = keeper.file({
    name: 'supporter-count.json',
    area: 'stream',
    subject: 'streams',
    holds: 'object',
    content: () => known,
  });

  /** What came since the stream began, ahead of the news of it, is its own. */
  function follow() {
    const { id = 0, startedAt = 0 } = stream() ?? {};
    if (id === known.stream) return;
    const since = recent().filter(one => isCounted(one) && Number(one.timestamp) >= startedAt);
    known = { stream: id, count: since.length };
  }

  return {
    load() {
      const saved = file.load();
      known = { stream: toNumber(own(saved, 'stream')) || 0, count: toNumber(own(saved, 'count')) || 0 };
    },
    /** After it has joined the recent ones. */
    add(message: ShownMessage) {
      if (!isCounted(message)) return;
      const { stream: before } = known;
      follow();
      if (known.stream === before) known.count += 1;
      file.changed();
    },
    now() {
      follow();
      return known.count;
    },
  };
}
export type SupporterCount = ReturnType<typeof createSupporterCount>;
