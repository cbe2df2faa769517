import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Keeper } from '../lib/keeper.ts';
import { unsavedWords } from '../notices/index.ts';
import type { Shell } from '../shell/index.ts';

interface Deps {
  keeper: Pick<Keeper, 'unsaved'>;
  shell: { dialogs: Pick<Shell['dialogs'], 'ask'> };
  t: Translate;
}

/** What a full disk has refused waits for room, and a quit would throw it away. */
export function createUnsavedQuestion({ keeper, shell, t }: Deps) {
  let isAsking = false;
  let mayGo = false;

  async function ask(detail: string) {
    const answer = await shell.dialogs.ask({
      kind: 'warning',
      title: t('Quit without saving?'),
      message: t('Quit without saving?'),
      detail,
      buttons: [t('Keep Sendaro open'), t('Quit anyway')],
      preferred: 0,
      cancel: 0,
    });
    return answer === 1;
  }

  return {
    /** False where nothing stands against it. Otherwise the streamer is asked, and one of the two follows. */
    holdsBack(quit: () => void, stay = () => {}): boolean {
      if (isAsking) return true;
      const detail = mayGo ? null : unsavedWords(keeper.unsaved(), t);
      if (!detail) return false;
      isAsking = true;
      void ask(detail).then(goes => {
        isAsking = false;
        mayGo = goes;
        if (goes) quit();
        else stay();
      });
      return true;
    },
  };
}
