import type { Ground } from '../wiring/ground.ts';

/** For records that pages know by the settings, such as the goals that an action may name. Passes on what was done. */
export const showInSettings =
  ({ hub }: Pick<Ground, 'hub'>) =>
  <Done>(done: Done): Done => {
    if (done) hub.broadcastSettings();
    return done;
  };
