import { appAnswers } from './appAnswers.ts';
import { pause } from './pause.ts';
import { windowMemory } from './stored.ts';

const RETRY_MS = 1000;

/** A second reload within this time would be a loop: the build itself is broken. */
const RELOAD_AGAIN_AFTER = 30_000;

/** A page module or its styles didn't arrive, in the words of Chromium, Safari and the bundler. */
export const isChunkFailure = (error: unknown) =>
  /dynamically imported module|Importing a module script failed|Loading chunk|Unable to preload CSS/i.test(
    String((error as Error | null)?.message ?? error),
  );

/**
 * Loads a page module. A file that doesn't arrive is asked for once more; after that the page is reloaded
 * once, since an update may have replaced the whole build under an open page. `name` is the module's own:
 * with a shared one, a module that loads would clear the mark of one that doesn't, and the page would reload
 * for ever.
 */
export async function retryChunkLoad<Module>(name: string, load: () => Promise<Module>): Promise<Module> {
  const mark = `sd-chunk-reload:${name}`;
  const reloadedAt = () => Number(windowMemory.recall(mark)) || 0;

  async function loadOnce() {
    const module = await load();
    if (reloadedAt()) windowMemory.forget(mark);
    return module;
  }

  try {
    return await loadOnce();
  } catch (error) {
    if (!isChunkFailure(error)) throw error;
  }
  await pause(RETRY_MS);
  try {
    return await loadOnce();
  } catch (error) {
    if (!isChunkFailure(error) || Date.now() - reloadedAt() < RELOAD_AGAIN_AFTER) throw error;
    await appAnswers();
    // Without the mark nothing would end the reloads.
    if (!windowMemory.keep(mark, String(Date.now()))) throw error;
    location.reload();
    // The reload replaces the page; nothing may be drawn until then.
    return new Promise(() => {});
  }
}
