import { isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { keepNewest } from '../../lib/maps.ts';
import { createSeen } from '../../lib/seen.ts';

const IDS_MAX = 4000;
/** Of several channels. */
const VIDEOS_MAX = 10;

/** The messages that the app has had, of every channel, and the chats that it was reading when it ended. */
export function createYoutubeHeard(keeper: Keeper) {
  const messages = createSeen(IDS_MAX);
  /** How many of each row of gifts: it comes again under its id, with a higher count. */
  const gifts = new Map<string, number>();
  const videos = createSeen(VIDEOS_MAX);
  const file = keeper.file({
    name: 'youtube-heard.json',
    area: 'youtube',
    stage: 'heard',
    holds: 'object',
    content: () => ({ videos: videos.all(), messages: messages.all(), gifts: [...gifts] }),
  });
  const saved = file.load();
  const textsIn = (name: string) => itemsOf(own(saved, name)).filter(isText);
  // What an older version has heard since, or a damaged file had held, would count again.
  const before = new Set(keeper.isAfterOlder() || file.isWaiting() ? [] : textsIn('videos'));
  for (const video of before) videos.add(video);
  for (const id of textsIn('messages')) messages.add(id);
  for (const [id, row] of itemsOf(own(saved, 'gifts')).map(itemsOf))
    gifts.set(toText(id), toNumber(row) || 0);

  return {
    /** True for a message that is new. */
    addMessage(id: string) {
      file.changed();
      return messages.add(id);
    },
    /** Answers how many gifts of a row are new. */
    addGifts(id: string, row: number) {
      const had = gifts.get(id) ?? 0;
      gifts.set(id, Math.max(had, row));
      keepNewest(gifts, IDS_MAX);
      file.changed();
      return Math.max(0, row - had);
    },
    reads(video: string) {
      before.delete(video);
      if (videos.add(video)) file.changed();
    },
    /** The app was closed while it read this one. */
    goesOn: (video: string) => before.has(video),
  };
}
export type YoutubeHeard = ReturnType<typeof createYoutubeHeard>;
