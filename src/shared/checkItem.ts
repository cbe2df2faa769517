/**
 * "fix" must be mended, "warn" works worse than it should, with a "tip" the stream would be nicer, "info" is a note, and
 * "ok" works.
 */
export type CheckLevel = 'fix' | 'warn' | 'tip' | 'info' | 'ok';

/** One thing that a check looked at: the pre-stream check, readiness, a private test or a video check. */
export interface CheckItem {
  id: string;
  level: CheckLevel;
  title: string;
  /** More sentences, or "". */
  detail: string;
}
