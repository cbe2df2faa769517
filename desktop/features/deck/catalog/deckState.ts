/** What the keys read of the app. A missing member counts as absent, false, 0 or empty. */
export interface DeckState {
  /** False when the app is closed or can't be reached. */
  app?: boolean;
  /** What was known before that. */
  last?: DeckState | null;
  stream?: {
    kind?: 'offline' | 'connecting' | 'onair' | 'brb' | 'paused' | 'test';
    since?: number;
    viewers?: number;
    health?: 'good' | 'weak' | 'poor';
    /** It comes from a phone, which nobody starts from here. */
    isPhone?: boolean;
    /** OBS was to start it a moment ago, and didn't. */
    hasFailed?: boolean;
  };
  obs?: {
    connected?: boolean;
    /** In the order of OBS. */
    scenes?: string[];
    /** On screen. */
    current?: string;
    /** The upright canvas is there. */
    vertical?: boolean;
    vscenes?: string[];
    vcurrent?: string;
    /** The one that OBS itself calls so, or else what a scene has. */
    mic?: DeckSound & { isInScene?: boolean };
    /** Inputs that single keys have chosen in its place, by name. */
    inputs?: Record<string, DeckSound | undefined>;
    /** The replay buffer runs. */
    replay?: boolean;
    recording?: { since: number } | null;
    /** By the name of what the scene shows. */
    visible?: Record<string, boolean>;
  };
  /** `live`: it has the stream. An older app doesn't say. */
  twitch?: { connected?: boolean; live?: boolean };
  /** Those that the streamer has added. */
  platforms?: DeckPlatform[];
  /** Twitch's chat modes; `slow` in seconds. */
  chat?: { slow?: number; emoteOnly?: boolean; subOnly?: boolean; followersOnly?: boolean; shield?: boolean };
  /** Bad words are hidden in the chat on stream. */
  censor?: boolean;
  testAlertsBlocked?: boolean;
  tts?: { on?: boolean; queue?: number };
  /** `playing` is unknown while nobody has asked Spotify. */
  music?: { requests?: boolean; playing?: boolean };
  /** Times left in milliseconds. */
  fun?: { poll?: { left: number } | null; timer?: { running: boolean; left: number } | null };
  actions?: { id: string; name: string; enabled?: boolean }[];
}

export interface DeckSound {
  name: string;
  muted: boolean;
}

export interface DeckPlatform {
  platform: string;
  /** For the next stream. */
  on: boolean;
  /** "needs": something needs the streamer in the app. */
  state: 'live' | 'connecting' | 'needs' | 'off';
}
