import type { Song, State } from './state.ts';

/** Plays in real time, and can be moved forward. */
export function createPlayer(state: State) {
  let ahead = 0;
  const now = () => Date.now() + ahead;
  let current: Song | null = null;
  let begunAt = 0;
  let pausedAt: number | null = null;
  const queue: Song[] = [];

  const find = (id: string) => state.songs.find(song => song.id === id);
  const position = () => (pausedAt ?? now()) - begunAt;

  function begin(song: Song | undefined, at: number) {
    current = song ?? null;
    begunAt = at;
    pausedAt = null;
  }
  /** What has ended since somebody looked makes room for the next one. */
  function catchUp() {
    while (current && position() >= current.seconds * 1000)
      begin(queue.shift(), begunAt + current.seconds * 1000);
  }

  return {
    /** The streamer picks a song. */
    play: (id: string) => begin(find(id), now()),
    pause() {
      catchUp();
      pausedAt ??= now();
    },
    resume() {
      if (pausedAt !== null) begunAt += now() - pausedAt;
      pausedAt = null;
    },
    next() {
      catchUp();
      begin(queue.shift(), now());
    },
    /** Spotify is closed. */
    close: () => begin(undefined, now()),
    add(id: string) {
      const song = find(id);
      if (song) queue.push(song);
      return song !== undefined;
    },
    /** The streamer empties the queue. */
    clear: () => void queue.splice(0),
    /** Time goes by for the music alone. */
    pass(seconds: number) {
      ahead += seconds * 1000;
    },
    now() {
      catchUp();
      return {
        song: current,
        progressMs: current ? position() : 0,
        isPlaying: current !== null && pausedAt === null,
      };
    },
    queue: () => {
      catchUp();
      return [...queue];
    },
  };
}
export type Player = ReturnType<typeof createPlayer>;
