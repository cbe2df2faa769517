/** YouTube takes a stream without showing it to anyone: this gets it public, as private as the streamer asked. */

export interface WaitingBroadcast {
  id: string;
  title: string;
  /** As YouTube calls it. */
  lifeCycle: string;
  autoStart: boolean;
}

export interface YoutubeBroadcast {
  id: string;
  title: string;
  privacy: string;
  asked: string;
  /** Made by this app, which ends it too. */
  created: boolean;
  url: string;
  privacyError: string;
}

export interface YoutubeLiveState {
  /** These need the streamer's Go live. */
  waiting: WaitingBroadcast[];
  /** A short break would end it: YouTube's Auto-stop is on, and disconnect protection off. */
  autoStop: { id: string; title: string } | null;
  /** What the app did by itself; null while that is switched off. */
  auto: {
    phase: 'receiving' | 'starting' | 'live' | 'error';
    broadcasts: YoutubeBroadcast[];
    error: string;
    /** The id of a broadcast that more people can watch than asked, or "". */
    exposed: string;
    notice: string;
  } | null;
  checkedAt: number;
}
