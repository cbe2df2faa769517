/*
 * Remembers past Twitch videos in an index file, with a JPEG beside it for each one that has a
 * picture. remember merges a fresh listing into the map, trims it to the newest and then loads
 * missing pictures; findDeleted asks about those no longer listed, and saved and thumb read the
 * result. The methods share the map `videos`, and file.changed is called after it changes.
 */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { SavedVideo, TwitchVideo } from '#shared/contract/platformNumbers.ts';
import {
  cut,
  group,
  isObject,
  itemsOf,
  membersOf,
  onlyTrue,
  own,
  textOrNull,
  toNumber,
  toText,
} from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../connectors/serviceAddresses.ts';
import { writeWhole } from '../../lib/files.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { loadOutside } from '../../lib/outside.ts';

const MAX = 1000;
const TITLE_MAX = 300;
/**
 * Ids become file names, so digits alone are let through: no id can lead out of the folder.
 */
const ID = /^\d{1,20}$/;
const PICTURE_MIN = 500;
const PICTURE_MAX = 400 * 1024;
/** In one question. */
const IDS_MAX = 100;
/** Twitch shows it until it has made the real one. */
const PLACEHOLDER = /404_processing|\/_404/;

/**
 * Brings an entry of the stored file into shape, since its content is not known to fit. Numbers
 * that can't be read become 0.
 */
const readVideo = group({
  id: toText,
  title: toText,
  createdAt: textOrNull,
  durationSec: value => toNumber(value) || 0,
  viewCount: value => toNumber(value) || 0,
  url: textOrNull,
  /** Twitch said so. */
  gone: onlyTrue,
  /** Its picture is kept. */
  thumb: onlyTrue,
  seenAt: value => toNumber(value) || 0,
});
type Video = ReturnType<typeof readVideo>;

/**
 * A missing or unreadable date counts as 0, so such a video sorts as the oldest and is the first
 * to go when there are too many.
 */
const timeOf = ({ createdAt }: Pick<Video, 'createdAt'>) => Date.parse(createdAt ?? '') || 0;
const newestFirst = (a: Video, b: Video) => timeOf(b) - timeOf(a);
/**
 * The first two bytes of every JPEG.
 */
const isJpeg = (bytes: Uint8Array) => bytes[0] === 0xff && bytes[1] === 0xd8;

/** Keeps the details and the picture of every past stream, which Twitch deletes after some weeks. */
export function createTwitchVideos(keeper: Keeper, { twitchHelix }: Pick<ServiceAddresses, 'twitchHelix'>) {
  const folder = join(keeper.folder(), 'twitch-vods');
  const file = keeper.file({
    name: join(folder, 'index.json'),
    area: 'twitch-vods',
    subject: 'streams',
    holds: 'object',
    // Reads `videos` when it is called, so it also sees the new map that remember puts in place.
    // It must not be called before that variable is set below.
    content: () => Object.fromEntries(videos),
  });
  const saved = Object.entries(membersOf(file.load()));
  // The key decides about the id, whatever the entry itself says. Entries with another kind of
  // key, or that are no object, are skipped.
  let videos: Map<string, Video> = new Map(
    saved.flatMap(([id, video]) =>
      ID.test(id) && isObject(video) ? [[id, { ...readVideo(video), id }]] : [],
    ),
  );
  // Ids whose picture is on its way, so that two overlapping calls of remember don't load it
  // twice.
  const fetching = new Set<string>();
  const pictureOf = (id: string) => join(folder, `${id}.jpg`);

  // What the listing leaves empty is filled from what is known. With 500 views known and 480
  // listed, 500 stay. A video that is listed again is no longer gone. This makes a new object and
  // stores nothing.
  function merge(listed: TwitchVideo): Video {
    const known = videos.get(listed.id);
    return {
      id: listed.id,
      title: cut(listed.title || known?.title || '', TITLE_MAX),
      createdAt: listed.createdAt ?? known?.createdAt ?? null,
      durationSec: listed.durationSec || known?.durationSec || 0,
      // Twitch forgets views, and no stream has lost any.
      viewCount: Math.max(listed.viewCount, known?.viewCount ?? 0),
      url: listed.url ?? known?.url ?? null,
      gone: false,
      thumb: known?.thumb ?? false,
      seenAt: Date.now(),
    };
  }

  async function savePicture(id: string, template: string) {
    // The address comes with gaps for the size, which have to be filled before it can be loaded.
    const address = template.replaceAll('%{width}', '640').replaceAll('%{height}', '360');
    const { ok, body } = await loadOutside(address, { namedBy: twitchHelix });
    // Whatever is too small, too large or no JPEG is dropped without a mark, so a later listing
    // can try again.
    if (!ok || body.length < PICTURE_MIN || body.length > PICTURE_MAX || !isJpeg(body)) return;
    await writeWhole(pictureOf(id), body);
    // Looked up anew, as the map and its objects may have been replaced during the waits above.
    // The mark follows the written file, so it doesn't promise a picture that isn't there yet.
    const video = videos.get(id);
    if (video) video.thumb = true;
    file.changed();
  }

  return {
    /** Ends once the new pictures are there. */
    async remember(listed: readonly TwitchVideo[]) {
      const valid = listed.filter(({ id }) => ID.test(id));
      const all = new Map(videos);
      // merge still reads the old map here; the new one takes its place in one step below, trimmed
      // and with the newest first.
      for (const video of valid) all.set(video.id, merge(video));
      const sorted = [...all.values()].sort(newestFirst);
      videos = new Map(sorted.slice(0, MAX).map(video => [video.id, video]));
      // The pictures of videos that fall off the end go with them, or they would stay in the
      // folder with no entry pointing to them.
      for (const { id, thumb } of sorted.slice(MAX)) {
        if (thumb) await guard('twitch-vods', 'removing a picture', () => rm(pictureOf(id), { force: true }));
      }
      // Before the pictures, so the details don't have to wait for slow downloads.
      file.changed();
      for (const { id, thumbnailUrl } of valid) {
        // A video that was just trimmed away also counts as done, or its picture would be loaded
        // for nothing.
        const isThere = !videos.has(id) || videos.get(id)?.thumb || fetching.has(id);
        if (isThere || !thumbnailUrl || PLACEHOLDER.test(thumbnailUrl)) continue;
        fetching.add(id);
        // One picture after the other. guard takes the failure of one, so the next gets its turn.
        await guard('twitch-vods', `saving the picture of video ${id}`, () => savePicture(id, thumbnailUrl));
        fetching.delete(id);
      }
    },
    /** Twitch lists the newest ones alone. Of the others it is asked by their ids, once more each time until they are gone. */
    async findDeleted(
      listed: ReadonlySet<string>,
      ask: (query: string) => Promise<{ status: number; body: unknown } | null>,
    ) {
      const open = [...videos.values()].filter(({ id, gone }) => !gone && !listed.has(id));
      // 250 open videos make parts of 100, 100 and 50. With none open there are no parts, and
      // nothing is asked.
      const parts = Array.from({ length: Math.ceil(open.length / IDS_MAX) }, (_, part) =>
        open.slice(part * IDS_MAX, (part + 1) * IDS_MAX),
      );
      await Promise.all(
        parts.map(async part => {
          // Builds a query such as "id=2&id=3".
          const answer = await ask(part.map(({ id }) => `id=${id}`).join('&'));
          // "Not found" only comes when it has none of them.
          if (answer?.status !== 200 && answer?.status !== 404) return;
          // A 404 brings no list, so the set is empty and the whole part counts as gone.
          const there = new Set(itemsOf(own(answer.body, 'data')).map(video => toText(own(video, 'id'))));
          for (const video of part) video.gone = !there.has(video.id);
          file.changed();
        }),
      );
    },
    /** All but those that Twitch still lists. */
    saved: (listed: ReadonlySet<string> = new Set()): SavedVideo[] =>
      [...videos.values()]
        .filter(({ id }) => !listed.has(id))
        .sort(newestFirst)
        .map(({ id, title, createdAt, durationSec, viewCount, url, gone, thumb }) => ({
          id,
          title,
          createdAt,
          durationSec,
          viewCount,
          url: gone ? null : url,
          gone,
          thumbnailUrl: thumb ? `/api/twitch-vods/${id}/thumb` : null,
        })),
    /** Null when none is kept. */
    thumb: async (id: string) => (videos.get(id)?.thumb ? readFile(pictureOf(id)).catch(() => null) : null),
  };
}
export type TwitchVideos = ReturnType<typeof createTwitchVideos>;
