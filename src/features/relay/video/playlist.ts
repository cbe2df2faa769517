import type { VideoItemView, VideoPlayerStatus } from '#shared/contract/video.ts';

/** One place up or down; the same list at either end. */
export function moved(ids: readonly string[], id: string, by: -1 | 1): readonly string[] {
  const from = ids.indexOf(id);
  const to = from + by;
  if (from < 0 || to < 0 || to >= ids.length) return ids;
  return ids.toSpliced(from, 1).toSpliced(to, 0, id);
}

/** The videos in an order that may be newer than their list. */
export const inOrder = (library: readonly VideoItemView[], ids: readonly string[] | null) =>
  ids
    ? library.toSorted((a, b) => {
        const [one, other] = [ids.indexOf(a.id), ids.indexOf(b.id)];
        return (one < 0 ? ids.length : one) - (other < 0 ? ids.length : other);
      })
    : library;

/** What the ticked videos would change about the playlist that runs. */
export function playlistChange(ticked: readonly VideoItemView[], player: VideoPlayerStatus | null) {
  const wanted = ticked.filter(({ ready }) => ready).map(({ id }) => id);
  const playing = (player?.next ?? player?.queue ?? []).map(({ id }) => id);
  const [one, other] = player?.shuffle ? [wanted.toSorted(), playing.toSorted()] : [wanted, playing];
  return {
    wanted,
    isOther: wanted.length > 0 && one.join() !== other.join(),
    leftOut: ticked.length - wanted.length,
  };
}

/** What plays after this video; null when nothing else does, or nobody knows yet. */
export function nextVideo({ next, queue, index, item, loop, shuffle }: VideoPlayerStatus) {
  // A new list is shuffled when its turn comes, and so is each round.
  if (next && shuffle) return null;
  const list = next ?? queue;
  const at = (next ? next.findIndex(({ id }) => id === item?.id) : index) + 1;
  const after = list[at] ?? (loop && !shuffle ? list[0] : undefined);
  return after && after.id !== item?.id ? after : null;
}
