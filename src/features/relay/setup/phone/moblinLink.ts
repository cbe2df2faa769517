import type { SrtlaIngest } from '#shared/contract/cloudRelay.ts';

/** Adds the stream to Moblin, with all its settings. It holds the stream key. */
export function moblinLink({ url, remote }: Pick<SrtlaIngest, 'url' | 'remote'>): string {
  // The bitrate is in bits per second: 5_000_000 is the 5,000 kbps the guide names. Without
  // `remote` the spread adds nothing, so the link has no remoteControl.
  const added = {
    streams: [
      {
        name: 'Sendaro',
        url,
        selected: true,
        backgroundStreaming: true,
        video: {
          codec: 'H.264/AVC',
          resolution: '1920x1080',
          fps: 30,
          bitrate: 5_000_000,
          maxKeyFrameInterval: 2,
        },
        srt: { adaptiveBitrateEnabled: true },
      },
    ],
    ...(remote && {
      remoteControl: { streamer: { enabled: true, url: remote.url }, password: remote.password },
    }),
  };
  // Encoding keeps quotes, braces and any & in the addresses from breaking the link.
  return `moblin://?${encodeURIComponent(JSON.stringify(added))}`;
}
