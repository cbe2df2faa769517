export interface Track {
  id: string;
  name: string;
  /** All of them, joined. */
  artist: string;
  albumArt: string | null;
  durationMs: number;
  /** The viewer who asked for it. */
  requester?: string;
  platform?: string;
}

export interface PlayingTrack extends Track {
  isPlaying: boolean;
  progressMs: number;
}

export interface NowPlayingState {
  current: PlayingTrack | null;
  /** What comes next, in order. */
  queue: Track[];
}

export interface NowPlayingFrames {
  /** Null when the player is off, signed out or not wanted. */
  nowplaying: { nowplaying: NowPlayingState | null };
}
