/** Stands before the title of a stream that is a recording. */
export const RECORDED = '[Pre-recorded]';

/** What the next stream is called, which is none. */
export const withoutRecorded = (title: string) =>
  title.startsWith(RECORDED) ? title.slice(RECORDED.length).trim() : title;
