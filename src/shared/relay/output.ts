import { isObject } from '../settings/rules.ts';

/** What a stream is made of: a clip or a video that takes its place must be the same. */
export interface OutputFormat {
  width: number;
  height: number;
  /** Such as 29.97. */
  fps: number;
  sampleRate: number;
  channelCount: number;
}

/** Taken for OBS's while that one isn't known. */
export const USUAL_OUTPUT: Readonly<OutputFormat> = {
  width: 1920,
  height: 1080,
  fps: 30,
  sampleRate: 48_000,
  channelCount: 2,
};

/** By OBS's name for them, how many channels they play. */
export const LOUDSPEAKERS = new Map([
  ['Mono', 1],
  ['Stereo', 2],
  ['2.1', 3],
  ['4.0', 4],
  ['4.1', 5],
  ['5.1', 6],
  ['7.1', 8],
]);

/** The values that sentences about a stream's sound name, as OBS's own settings have them. */
export const soundValues = ({
  sampleRate,
  channelCount,
}: Pick<OutputFormat, 'sampleRate' | 'channelCount'>) => ({
  khz: sampleRate / 1000,
  loudspeakers: [...LOUDSPEAKERS].find(([, count]) => count === channelCount)?.[0] ?? 'Stereo',
});

const MEMBERS = Object.keys(USUAL_OUTPUT) as (keyof OutputFormat)[];

/**
 * What was made for one output can stand in another. 29.97 frames a second are as good as 30. Older clips don't say what
 * they were made for, and fit nothing.
 */
export const fitsOutput = (made: OutputFormat | null | undefined, output: OutputFormat | null) =>
  isObject(made) &&
  output !== null &&
  MEMBERS.every(name => Math.round(made[name]) === Math.round(output[name]));
