/** What MediaMTX's list of paths says of each feed. */
import type { FeedFormat, RelayFeedStatus } from '#shared/contract/relay.ts';
import { isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';

/** The byte count of an earlier look, from which the rate is worked out. */
export interface Sample {
  bytes: number;
  at: number;
  /** A stream came in by then. */
  online: boolean;
}
export type FeedLook = Omit<RelayFeedStatus, 'since' | 'holdingSince'> & { sample: Sample };

const VIDEO = /^(?:H264|H265|AV1|VP9)$/i;
const AUDIO = /audio|opus/i;

const amount = (value: unknown) => toNumber(value) || 0;
const codecOf = (track: unknown) => (isText(track) ? track : toText(own(track, 'codec')));

/** Null while neither picture nor sound is known. */
export function formatOf(tracks: unknown): FeedFormat | null {
  const list = itemsOf(tracks);
  const video = list.find(track => VIDEO.test(codecOf(track)));
  const audio = list.find(track => track !== video && AUDIO.test(codecOf(track)));
  if (!video && !audio) return null;
  const [picture, sound] = [own(video, 'codecProps'), own(audio, 'codecProps')];
  return {
    video: codecOf(video),
    width: amount(own(picture, 'width')),
    height: amount(own(picture, 'height')),
    audio: codecOf(audio),
    sampleRate: amount(own(sound, 'sampleRate')),
    channelCount: amount(own(sound, 'channelCount')),
  };
}

function rate(from: Sample | undefined, to: Sample) {
  // A stream is heard of late, with all that it has sent by then.
  if (!from?.online || from.at >= to.at) return 0;
  // A media server that was started anew counts from 0 again.
  return Math.max(0, Math.round(((to.bytes - from.bytes) * 8) / (to.at - from.at)));
}

/** One path as the API lists it. Older versions have other names for its members. */
export function readFeed(path: unknown, before: Sample | undefined, at: number): FeedLook {
  const member = (...names: string[]) =>
    names.map(name => own(path, name)).find(value => value !== undefined);
  const ready = Boolean(member('available', 'ready'));
  const online = Boolean(member('online') ?? (own(path, 'source') != null || ready));
  const sample = { bytes: amount(member('inboundBytes', 'bytesReceived')), at, online };
  return {
    ready,
    online,
    kbps: online ? rate(before, sample) : 0,
    tracks: itemsOf(member('tracks2', 'tracks')).map(codecOf).filter(Boolean),
    format: online ? formatOf(own(path, 'tracks2')) : null,
    sample,
  };
}
