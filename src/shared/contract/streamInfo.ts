export interface StreamInfoFields {
  title: boolean;
  category: boolean;
  tags: boolean;
  titleMax: number;
}

/** One platform's title, category and tags as they are now. */
export interface StreamInfoBlock {
  available: boolean;
  /** Why it can't be edited right now. */
  reason: string;
  fields: StreamInfoFields;
  title: string;
  category: string;
  tags: string[];
  readError?: string;
}

/** Another account of the platform that refused the same edit. */
export interface AlsoRefused {
  name: string;
  error: string;
}

export type ApplyResult =
  | {
      ok: true;
      updated: string[];
      also?: AlsoRefused[];
      skipped?: string;
      /** The title was longer than the platform takes: so many characters of it are left. */
      cutTo?: number;
      /** The platform shows it once the next stream begins. */
      isForNext?: true;
    }
  | { ok: false; error: string };

export interface CategoryHit {
  id: string;
  name: string;
  /** A picture. */
  thumbnail: string | null;
}

/** As its platform lists it: on Twitch `box_art_url` is the picture, with `{width}` and `{height}` to fill in. */
export interface FoundCategory {
  id: string;
  name: string;
  thumbnail?: string | null;
  box_art_url?: string;
}

/** The title and category that the app and the website share. */
export interface SharedStreamInfo {
  title: string;
  category: string;
  /** When it was last set; 0 before that. */
  at: number;
  signedIn: boolean;
}

export interface StreamInfoFrames {
  streamInfoShared: { info: SharedStreamInfo };
}

export interface StreamInfoRoutes {
  'GET /api/stream-info/shared': { answer: { ok: true; info: SharedStreamInfo } };
  'GET /api/stream-info': {
    answer: {
      ok: true;
      /** The next ones repeat Twitch's. */
      title: string;
      gameName: string;
      gameId: string;
      tags: string[];
      language: string;
      platforms: Partial<Record<string, StreamInfoBlock>>;
    };
  };
  /** Without `targets` it edits Twitch alone and answers Twitch's own result. */
  'POST /api/stream-info': {
    body: {
      title?: string;
      category?: string;
      gameName?: string;
      gameId?: string;
      /** An empty list takes all tags off. */
      tags?: string[];
      targets?: string[];
      overrides?: Partial<Record<string, { title?: string; category?: string }>>;
    };
    answer:
      | { ok: true; results: Record<string, ApplyResult> }
      | { ok: true; updated?: string[]; also?: AlsoRefused[] };
  };
  'GET /api/stream-info/categories': {
    query: { q?: string; platform?: string };
    answer: { ok: true; categories: FoundCategory[] };
  };
  /** Only a confident match is ever applied. */
  'GET /api/stream-info/category-match': {
    query: { name?: string; platform?: string };
    answer: { ok: true; match: CategoryHit | null; confident: boolean };
  };
  'POST /api/stream-info/marker': {
    body: { description?: string };
    answer: { ok: true; marker: Record<string, unknown> | true };
  };
}
