/*
 * Keeps the ids of recently noted Kick channels in memory and in a cache file, so a chat can be
 * found without asking the website. The file is read once at creation to fill the map. After that,
 * lookups come from the map, and a changed entry marks the file for saving.
 */
import { isObject, own, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { keepNewest } from '../../lib/maps.ts';
import type { KickSiteChannel } from './site.ts';

const MOST = 50;

export type ChannelIds = Pick<KickSiteChannel, 'id' | 'chatroomId'>;

/** The two ids of each channel that was read. They never change, and Kick's website may refuse to tell them for hours. */
export function createKnownChannels(keeper: Keeper) {
  const file = keeper.file({
    name: 'kick-channels.json',
    area: 'kick',
    isCache: true,
    holds: 'object',
    // `known` is declared further down, so this may run only once the map exists; a call during
    // `load()` would throw.
    content: () => Object.fromEntries(known),
  });
  const saved = file.load();
  const known = new Map<string, ChannelIds>();
  for (const [slug, ids] of Object.entries(isObject(saved) ? saved : {})) {
    // An entry missing either id is skipped, since a chat needs both.
    const [id, chatroomId] = [toText(own(ids, 'id')), toText(own(ids, 'chatroomId'))];
    if (id && chatroomId) known.set(slug, { id, chatroomId });
  }

  return {
    idsOf: (slug: string) => known.get(slug) ?? null,
    note(slug: string, { id, chatroomId }: ChannelIds) {
      const before = known.get(slug);
      if (before?.id === id && before.chatroomId === chatroomId) return;
      known.set(slug, { id, chatroomId });
      keepNewest(known, MOST);
      file.changed();
    },
  };
}
export type KnownChannels = ReturnType<typeof createKnownChannels>;
