/** Tests hand in shorter ones. */
export const TIMES = {
  /** Silence allowed before Twitch's welcome. */
  welcomeMs: 30_000,
  /** What is added to the time that Twitch promises between two messages. */
  marginMs: 10_000,
  tickMs: 1000,
  /** How long a socket may stay open after its session has moved. */
  graceMs: 10_000,
  reconnectMs: 1000,
  /** What Twitch didn't take is asked for again after so long. */
  missingMs: 60_000,
  /** New chatters of so long a moment share one question for their pictures. */
  gatherMs: 200,
  /** A question about a chatter may take so long; the answer then counts for their next line. */
  lookupMs: 2000,
  /** A chat line, and all that came after it, waits no longer to learn who sent it. */
  lineMs: 1000,
};
export type Times = typeof TIMES;
