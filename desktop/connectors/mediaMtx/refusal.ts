const REFUSED = /\[RTMP\] \[conn [^\]]+\] closed: (.*but stream expects.*)$/i;
const TRACKS = /wants to publish \[([^\]]*)\]/i;

/** Somebody who wants to publish was turned away, since a clip stands in for the stream and theirs doesn't fit it. */
export function readRefusal(line: string) {
  const reason = REFUSED.exec(line)?.[1];
  if (!reason) return null;
  const tracks = TRACKS.exec(reason)?.[1];
  const misfit = tracks !== undefined && !tracks.includes('H264') ? ('video' as const) : ('audio' as const);
  return { reason, misfit };
}
export type Refusal = NonNullable<ReturnType<typeof readRefusal>>;
