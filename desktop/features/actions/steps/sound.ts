/*
 * Broadcasts the filled-in sound source with its volume, 1 by default, and logs the source as
 * stored.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { Steps } from './step.ts';

export const createSoundSteps = (broadcast: Broadcast): Steps => ({
  play_sound({ stored, fill, number, log }) {
    broadcast('playSound', { src: fill('src'), volume: number('volume', 1) });
    log(`play ${stored('src')}`);
  },
});
