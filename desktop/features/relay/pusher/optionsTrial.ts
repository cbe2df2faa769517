/** FFmpeg 9 reads a file of options, and hands none of them on to whoever speaks with the platform. */
export const TRIAL = {
  options: 'hash=crc32\n',
  args: (file: string) => [
    ...['-v', 'error', '-f', 'lavfi', '-i', 'anullsrc', '-t', '0.01'],
    ...['-fpre', file, '-f', 'hash', '-'],
  ],
  /** It went by its own default. */
  isForgotten: (said: string) => said.startsWith('SHA256='),
};
