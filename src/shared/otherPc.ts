import { msg } from './msg.ts';

/** Overlays stand on this PC's own address, which no other can open. */
export const OVERLAYS_STAY_HERE = msg(
  'Your OBS is on another PC. Overlays and read-aloud only work in an OBS on this PC.',
);
