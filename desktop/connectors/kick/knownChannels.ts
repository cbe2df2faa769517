import { join } from 'node:path';
import { isObject, own, toText } from '#shared/settings/rules.ts';
import { readJson } from '../../lib/files.ts';
import { keepNewest } from '../../lib/maps.ts';
import { createSavedFile } from '../../lib/savedFile.ts';
import type { KickSiteChannel } from './site.ts';

const MOST = 50;

export type ChannelIds = Pick<KickSiteChannel, 'id' | 'chatroomId'>;

/** The two ids of each channel that was read. They never change, and Kick's website may refuse to tell them for hours. */
export function createKnownChannels(userDataDir: string) {
  const path = join(userDataDir, 'kick-channels.json');
  const saved = readJson(path, 'kick');
  const known = new Map<string, ChannelIds>();
  for (const [slug, ids] of Object.entries(isObject(saved) ? saved : {})) {
    const [id, chatroomId] = [toText(own(ids, 'id')), toText(own(ids, 'chatroomId'))];
    if (id && chatroomId) known.set(slug, { id, chatroomId });
  }
  const file = createSavedFile({
    path,
    area: 'kick',
    delayMs: 0,
    content: () => Object.fromEntries(known),
  });

  return {
    idsOf: (slug: string) => known.get(slug) ?? null,
    note(slug: string, { id, chatroomId }: ChannelIds) {
      const before = known.get(slug);
      if (before?.id === id && before.chatroomId === chatroomId) return;
      known.set(slug, { id, chatroomId });
      keepNewest(known, MOST);
      file.changed();
    },
    stop: file.flush,
  };
}
export type KnownChannels = ReturnType<typeof createKnownChannels>;
