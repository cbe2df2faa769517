import { join } from 'node:path';
import { isBreakScene } from '#shared/breakScene.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { readJson } from '../../../lib/files.ts';
import { createSavedFile } from '../../../lib/savedFile.ts';

/** What the end of a break brings back. On disk, since the streamer would go on without a voice after a crash. */
export function createBeforeBreak(userDataDir: string) {
  const path = join(userDataDir, 'deck-break.json');
  const saved = readJson(path, 'deck');
  let scene = toText(own(saved, 'scene'));
  let mutedMic = toText(own(saved, 'mutedMic'));
  const file = createSavedFile({ path, area: 'deck', delayMs: 0, content: () => ({ scene, mutedMic }) });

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
