import type { NowPlayingState, PlayingTrack, Track } from '#shared/contract/music.ts';

export interface StackRow {
  track: Track;
  /** Only the playing track has it. */
  playing: PlayingTrack | null;
  isLeaving: boolean;
}

/** The playing track and what comes next, each track once. */
export function wantedRows(state: NowPlayingState | null, most: number): StackRow[] {
  const { current = null, queue = [] } = state ?? {};
  const tracks = new Map<string, StackRow>();
  if (current) tracks.set(current.id, { track: current, playing: current, isLeaving: false });
  for (const track of queue) {
    if (tracks.size >= most) break;
    if (!tracks.has(track.id)) tracks.set(track.id, { track, playing: null, isLeaving: false });
  }
  return [...tracks.values()];
}

/** The rows on screen: the wanted ones in their order, and between them, where they stood, those that leave. */
export function mergeRows(shown: readonly StackRow[], wanted: readonly StackRow[]): StackRow[] {
  const rows = [...wanted];
  shown.forEach((row, index) => {
    if (!wanted.some(({ track }) => track.id === row.track.id))
      rows.splice(index, 0, { ...row, playing: null, isLeaving: true });
  });
  return rows;
}

const MOST_IDS = 500;

/** Remembers which tracks have been shown: one that moves up from the queue makes no second entrance. */
export function createMemory() {
  const ids = new Set<string>();
  return {
    has: (id: string) => ids.has(id),
    add(id: string) {
      ids.add(id);
      if (ids.size > MOST_IDS) ids.delete(ids.values().next().value!);
    },
  };
}
