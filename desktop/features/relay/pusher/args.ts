/** The command line by which FFmpeg copies a feed to a platform: nothing is decoded or encoded. */
import type { RelayDestination } from '#shared/relay/destinations.ts';
import { isOwnServer, protocolOf, serverFor } from '#shared/relay/presets.ts';
import { feedInput, newerVideo } from '../../../connectors/mediaMtx/index.ts';
import type { Hidden } from './hiddenOptions.ts';

export type Target = Pick<RelayDestination, 'platform' | 'server' | 'key'>;

/** With the key. */
export function outputUrl(target: Target) {
  const server = serverFor(target);
  const { key } = target;
  if (protocolOf(server) !== 'srt') return `${server}/${key}`;
  if (!key || /[?&]streamid=/.test(server)) return server;
  return `${server}${server.includes('?') ? '&' : '?'}streamid=${encodeURIComponent(key)}`;
}

const FLV = ['-f', 'flv', '-flvflags', 'no_duration_filesize'];
/** Another source has other parameters: the platform is sent them with the first picture that needs them. */
const NEW_PICTURE = ['-bsf:v', 'h264_mp4toannexb,extract_extradata'];
const ADDRESS = /^[a-z][a-z\d+.-]*:\/\//i;
/** What is lost on the way can be sent again for so long. With SRT's own tenth of a second, viewers miss it. */
const SRT_PATIENCE_US = '3000000';
const HAS_LATENCY = /[?&](?:rcv|peer)?latency=/;
/** It would leave out what an upload is too slow for, without a word: then nobody could tell that viewers miss it. */
const SRT_KEEPS_ALL = ['-snddropdelay', '-1', '-sndbuf', '3000000'];
/** FFmpeg itself gives up on a line that has not moved for so long. */
const DEAD_LINE_US = '15000000';

interface Input {
  /** Of a feed, or a video file. */
  url: string;
  /** The codec of a feed's picture. */
  video?: string;
}

/** The key stands among the arguments only where it couldn't be hidden. */
export function ffmpegArgs(
  { url, video = '' }: Input,
  target: Target,
  hidden: Pick<Hidden, 'url' | 'name'> | null = null,
) {
  const server = serverFor(target);
  const protocol = protocolOf(server);
  const isFeed = ADDRESS.test(url);
  return [
    ...['-hide_banner', '-nostats', '-loglevel', 'error', '-progress', 'pipe:1'],
    ...(isFeed ? feedInput(url, video) : ['-re', '-stream_loop', '-1', '-i', url]),
    ...['-map', '0:v:0', '-map', '0:a:0?', '-c', 'copy'],
    ...(protocol === 'srt' ? ['-f', 'mpegts'] : [...FLV, ...(newerVideo(video) ? [] : NEW_PICTURE)]),
    ...(protocol === 'srt' ? SRT_KEEPS_ALL : []),
    ...(protocol === 'srt' && !HAS_LATENCY.test(server) ? ['-latency', SRT_PATIENCE_US] : []),
    ...(protocol.startsWith('rtmp') ? ['-rw_timeout', DEAD_LINE_US] : []),
    // Whoever answers in a platform's place would be given the key. A server of one's own may have signed for itself.
    ...(protocol === 'rtmps' ? ['-tls_verify', isOwnServer(target.platform) ? '0' : '1'] : []),
    ...(hidden ? ['-fpre', hidden.name, hidden.url] : [outputUrl(target)]),
  ];
}
