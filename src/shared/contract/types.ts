/** The names after a colon in a route's path: "POST /api/goals/:id" has { id: string }. */
export type PathParams<Key extends string> = Key extends `${string}:${infer Name}/${infer Rest}`
  ? { [K in Name]: string } & PathParams<`/${Rest}`>
  : Key extends `${string}:${infer Name}`
    ? { [K in Name]: string }
    : unknown;

/** The answer of every request that failed. `error` is a sentence that the streamer can act on. */
export interface Failure {
  ok?: false;
  error: string;
  /** The technical text behind `error`, for the log and for support. */
  detail?: string;
}
