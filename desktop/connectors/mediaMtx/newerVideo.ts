/** How FFmpeg reads a feed. */
import { type Ffmpeg, runFfmpeg } from '../../media/clips/index.ts';

/** What came after H.264, as RTMP and as people call it. A reader gets it only on request. */
const NEWER: Record<string, { code: string; name: string }> = {
  H265: { code: 'hvc1', name: 'HEVC' },
  AV1: { code: 'av01', name: 'AV1' },
};
const REQUEST = 'rtmp_enhanced_codecs';

/** "" for H.264, which everybody reads. */
export const newerVideo = (video = '') => NEWER[video]?.name ?? '';

export function feedInput(address: string, video = '') {
  const newer = NEWER[video];
  return [...(newer ? [`-${REQUEST}`, newer.code] : []), '-i', address];
}

/** FFmpeg 5 can't, 7.1 can. */
export async function readsNewerVideo(tools: Ffmpeg) {
  let knows = false;
  await runFfmpeg(tools, ['-hide_banner', '-h', 'protocol=rtmp'], {
    onLine(line) {
      knows ||= line.includes(REQUEST);
    },
  });
  return knows;
}
