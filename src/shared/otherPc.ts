import { msg } from './msg.ts';

/** Overlays stand on this PC's own address, which no other can open. */
export const OVERLAYS_STAY_HERE = msg(
  'Your OBS is on another PC. Overlays and read-aloud only work in an OBS on this PC.',
);

/** So does the address at which the simulcast takes a stream. */
export const STREAM_STAYS_THERE = msg(
  'Your OBS is on another PC, and this PC only takes the stream of its own OBS. Sendaro Cloud takes it from anywhere.',
);
