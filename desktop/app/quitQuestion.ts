import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Keeper } from '../lib/keeper.ts';
import { unsavedWords } from '../notices/index.ts';
import type { Shell } from '../shell/index.ts';

interface Deps {
  keeper: Pick<Keeper, 'unsaved'>;
  /** Viewers have a stream that this app sends. */
  endsStream(): boolean;
  shell: { dialogs: Pick<Shell['dialogs'], 'ask'> };
  t: Translate;
}

interface Loss {
  question: string;
  detail: string;
  goes: string;
}

/** Asks before a quit that ends the stream, or that throws away what waits for room on a full disk. */
export function createQuitQuestion({ keeper, endsStream, shell, t }: Deps) {
  let isAsking = false;
  /** What the streamer has agreed to. */
  const agreed = new Set<string>();

  function nextLoss(): Loss | undefined {
    const losses: Loss[] = [];
    if (endsStream()) {
      losses.push({
        question: t('End the stream?'),
        detail: t(
          'Viewers get your stream through Sendaro. Once it is closed, the stream ends for all of them.',
        ),
        goes: t('End the stream'),
      });
    }
    const unsaved = unsavedWords(keeper.unsaved(), t);
    if (unsaved)
      losses.push({ question: t('Quit without saving?'), detail: unsaved, goes: t('Quit anyway') });
    return losses.find(({ question }) => !agreed.has(question));
  }

  async function mayLose({ question, detail, goes }: Loss) {
    const answer = await shell.dialogs.ask({
      kind: 'warning',
      title: question,
      message: question,
      detail,
      buttons: [t('Keep Sendaro open'), goes],
      preferred: 0,
      cancel: 0,
    });
    return answer === 1;
  }

  return {
    /** False where nothing stands against it. Otherwise the streamer is asked, and one of the two follows. */
    holdsBack(quit: () => void, stay = () => {}): boolean {
      if (isAsking) return true;
      const loss = nextLoss();
      if (!loss) return false;
      isAsking = true;
      void mayLose(loss).then(isAgreed => {
        isAsking = false;
        if (isAgreed) {
          agreed.add(loss.question);
          quit();
        } else {
          agreed.clear();
          stay();
        }
      });
      return true;
    },
  };
}
