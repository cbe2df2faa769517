/*
 * Looks up the picture address of a Super Sticker by id. The map stays empty until load succeeds,
 * so pictureOf answers null before that and for an unknown id.
 */
import { type AskOutside, askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

const TABLE = '/super_stickers/sticker_ids_to_urls.csv';

interface Deps {
  addresses: Pick<ServiceAddresses, 'youtubeStream'>;
  ask?: AskOutside;
}

/** The Data API names a Super Sticker by its id. YouTube publishes their pictures as a table. */
export function createStickers({ addresses, ask = askOutside }: Deps) {
  let pictures = new Map<string, string>();

  return {
    async load() {
      // A refused answer leaves the map empty, so a later call asks again.
      if (pictures.size > 0) return;
      const { ok, text } = await ask(addresses.youtubeStream + TABLE);
      if (!ok) return;
      const rows = text.split(/\r?\n/).map(row => row.split(','));
      // Rows without both parts are dropped, such as the empty one after a final newline.
      pictures = new Map(rows.flatMap(([id, address]) => (id && address ? [[id, address]] : [])));
    },
    pictureOf: (id: string) => pictures.get(id) ?? null,
  };
}
export type Stickers = ReturnType<typeof createStickers>;
