import { isBreakScene } from '#shared/breakScene.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';

/** What the end of a break brings back. On disk, since the streamer would go on without a voice after a crash. */
export function createBeforeBreak(keeper: Keeper) {
  const file = keeper.file({
    name: 'deck-break.json',
    area: 'deck',
    holds: 'object',
    content: () => ({ scene, mutedMic }),
  });
  const saved = file.load();
  let scene: string = toText(own(saved, 'scene'));
  let mutedMic: string = toText(own(saved, 'mutedMic'));

  return {
    /** The last one on screen; empty while none was seen. */
    scene: () => scene,
    sceneChanged(now: string) {
      if (now && !isBreakScene(now)) scene = now;
    },
    /** By the key for breaks, and by nobody since. */
    mutedMic: () => mutedMic,
    muting(mic: string) {
      mutedMic = mic;
      file.saveAtOnce();
    },
    /** Whoever mutes it after this means it. */
    unmuted(mic: string) {
      if (mic !== mutedMic) return;
      mutedMic = '';
      file.saveAtOnce();
    },
  };
}
