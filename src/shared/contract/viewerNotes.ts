/** An empty note and 0 where there is none. */
export interface ViewerNote {
  note: string;
  updatedAt: number;
}

export interface ViewerNoteRoutes {
  'GET /api/viewer-notes/:platform/:identifier': { answer: { ok: true } & ViewerNote };
  /** An empty note deletes it. */
  'POST /api/viewer-notes/:platform/:identifier': {
    body: { note: string };
    answer: { ok: true } & ViewerNote;
  };
}
