import type { PlatformNumbers } from '../data.ts';
import { HOUR, MINUTE } from '../formats.ts';
import { endOf, type Stream } from '../stream.ts';
import { isWithin, type Span } from './ranges.ts';

/** When the streamer was live: what the app has seen, and what only Twitch knows of. */
export function liveSpans(streams: readonly Stream[], numbers: PlatformNumbers | null): Span[] {
  const spans = streams.map(stream => ({ from: stream.startedAt, to: endOf(stream) }));
  const { twitch } = numbers ?? {};
  const videos = twitch && 'pastStreams' in twitch ? twitch.pastStreams : [];
  for (const { createdAt, durationSec } of videos) {
    const from = createdAt ? Date.parse(createdAt) : 0;
    const to = from + durationSec * 1000;
    if (from > 0 && !spans.some(other => from < other.to && to > other.from)) spans.push({ from, to });
  }
  return spans;
}

/** Minutes live by weekday and hour, as the clocks on the wall showed them then. */
export function streamedHours(spans: readonly Span[], range: Span) {
  const week = Array.from({ length: 7 }, (): number[] => Array(24).fill(0));
  for (const { from, to } of spans.filter(span => isWithin(span.from, range))) {
    let at = from;
    while (at < to) {
      const here = new Date(at);
      const passed = here.getMinutes() * MINUTE + (at % MINUTE);
      const next = Math.min(to, at - passed + HOUR);
      week[here.getDay()]![here.getHours()]! += next - at;
      at = next;
    }
  }
  return week.map(hours => hours.map(ms => Math.round(ms / MINUTE)));
}
