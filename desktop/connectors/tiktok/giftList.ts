import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { askOutside, isWebAddress } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { pictureOf } from './giftCatalog.ts';

const KEEP_MS = 3 * 86_400_000;
const AGAIN_MS = 3_600_000;
const QUESTION = '/webcast/gifts?region=US&webcast_language=en&redirect=false';

interface Deps {
  keeper: Keeper;
  addresses: Pick<ServiceAddresses, 'tiktokSigning'>;
}

/** Only what is read of it: the whole list has megabytes. */
const shorten = (gift: unknown) => ({
  id: own(gift, 'id'),
  name: own(gift, 'name'),
  diamond_count: own(gift, 'diamond_count'),
  image: { url_list: [pictureOf(gift)] },
});

/** It has stood in wrappings of its own. */
const listIn = (answer: unknown) =>
  [answer, own(answer, 'gifts'), own(own(answer, 'data'), 'gifts'), own(answer, 'data')].find(Array.isArray);

/** Every gift of TikTok with its price and picture. TikTok itself refuses the list to programs (March 2026); EulerStream has it. */
export function createGiftList({ keeper, addresses: { tiktokSigning } }: Deps) {
  const file = keeper.file({
    name: 'tiktok-gifts.json',
    area: 'tiktok',
    isCache: true,
    holds: 'object',
    content: () => ({ at, gifts }),
  });
  const saved = file.load();
  let gifts: unknown[] = itemsOf(own(saved, 'gifts'));
  let at: number = Number(own(saved, 'at')) || 0;
  let askedAt = 0;
  const stopping = new AbortController();
  const { signal } = stopping;

  async function fetchList() {
    const { body } = await askOutside(`${tiktokSigning}${QUESTION}`, { signal });
    const url = own(body, 'url');
    if (!isWebAddress(url)) throw new Error(toText(own(body, 'message')) || 'no address');
    const { status, body: answer } = await askOutside(url, { namedBy: tiktokSigning, signal });
    const list = itemsOf(listIn(answer)).filter(gift => own(gift, 'name'));
    if (!list.length) throw new Error(`no gifts in the answer (${status})`);
    gifts = list.map(shorten);
    at = Date.now();
    file.changed();
  }

  return {
    gifts: () => gifts,
    /** Asks only once the list is days old. */
    async refresh() {
      const now = Date.now();
      if (now - at < KEEP_MS || now - askedAt < AGAIN_MS) return;
      askedAt = now;
      // Gifts arrive without it too.
      await fetchList().catch(
        error => signal.aborted || console.warn('[tiktok] no gift catalog:', error.message),
      );
    },
    stop: () => stopping.abort(),
  };
}
